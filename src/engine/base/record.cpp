#include "engine/base/record.h"

#include "engine/base/error.h"
#include "engine/base/json.h"
#include "engine/base/json_writer.h"

namespace engine {
namespace {

// Turns what is wrong with the whole value into an error; single members go on to the caller's context.
class TopContext final : public ReadContext {
public:
    explicit TopContext(ReadContext* outer) : outer_(outer) {}
    void misfit(const std::string& place, const std::string& problem) override {
        if (place.empty()) throw Error(ErrorKind::Format, "JSON: " + problem);
        outer_ ? outer_->misfit(place, problem) : ReadContext::misfit(place, problem);
    }
    void unknownMember(const std::string& place) override {
        if (outer_) outer_->unknownMember(place);
    }

private:
    ReadContext* outer_;
};

}  // namespace

void overlayJson(void* value, const FieldKind& kind, const Json& data, ReadContext* context) {
    TopContext top(context);
    kind.read(value, data, top);
}

std::string toJson(const void* value, const FieldKind& kind, RecordStyle style) {
    JsonWriter writer;
    kind.write(value, writer, style);
    return writer.take();
}

}  // namespace engine
