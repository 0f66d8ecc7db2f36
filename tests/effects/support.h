#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "effects/base_effect.h"
#include "effects/types.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/files/files.h"
#include "engine/scene/node.h"
#include "engine/scene/scene_data.h"
#include "engine/types.h"
#include "support/temporary_folder.h"

namespace Kestrova::Tillwick {

// What was heard, with the tenths of a second at which it was: "A0 B0.5".
struct Heard {
    void add(const std::string& what) {
        const double time = engine::Session::current().clock().unscaledTime() - start;
        text += (text.empty() ? "" : " ") + what + std::to_string(std::lround(time * 10));
    }
    std::string text;
    double start = 0;
};

// Tells when it is played, interrupted and rewound.
class Bell final : public BaseEffect {
    ENGINE_TYPE(Bell, BaseEffect)

public:
    using BaseEffect::Interrupting;
    using BaseEffect::Play;
    void Play() override {
        BaseEffect::Play();
        Ring(node().name());
    }
    void Interrupting() override { Ring(node().name() + "-"); }
    void Rewind() override { Ring(node().name() + "<"); }
    bool IsValid(const std::string&) override { return isValid; }
    bool isValid = true;

private:
    static void Ring(const std::string& what) { engine::Session::current().get<Heard>().add(what); }
};

// Builds a piece of scene data and watches it step by step. A step takes a tenth of a second.
class EffectsTest : public testing::Test {
protected:
    EffectsTest() {
        engine::setLogHandler([this](engine::LogKind, std::string_view message, const engine::Error*) {
            logged.emplace_back(message);
        });
        folder.useForSession();
        auto& types = session.get<engine::TypeRegistry>();
        engine::registerEngineTypes(types);
        registerEffectTypes(types);
        types.add<Bell>();
    }
    ~EffectsTest() override { engine::setLogHandler(nullptr); }

    void write(const std::string& name, std::string_view text) {
        const std::string path = folder / ("shipped/" + name + ".json");
        engine::files::makeFolder(path.substr(0, path.rfind('/')));
        engine::files::writeAll(path, text);
    }
    // In place of what was built before.
    engine::Node& build(const std::string& json) {
        if (root) root->destroy();
        const std::string name = "test" + std::to_string(++count);
        write(name, json);
        engine::Node* original = engine::findTemplate(name);
        if (!original) throw engine::Error(testing::PrintToString(logged));
        root = &engine::instantiate(*original);
        session.step(0);  // its components start
        restart();
        return *root;
    }
    template <class T = BaseEffect>
    T& find(std::string_view node) {
        return *(root->name() == node ? root.get() : root->find(node))->get<T>();
    }

    void restart() {
        heard().text.clear();
        heard().start = session.clock().unscaledTime();
    }
    void steps(int count) {
        for (int i = 0; i < count; ++i) session.step(0.1);
    }
    // What is heard within so many steps.
    std::string hear(int count) {
        steps(count);
        return std::exchange(heard().text, {});
    }
    // A value now and after each step, to hundredths.
    template <class Get>
    std::vector<double> watch(int count, Get get) {
        const auto now = [&] { return std::round(static_cast<double>(get()) * 100) / 100 + 0.0; };
        std::vector<double> values{now()};
        for (int i = 0; i < count; ++i) {
            session.step(0.1);
            values.push_back(now());
        }
        return values;
    }
    // Adds to what is heard at the next completion.
    void listen(BaseEffect& effect, const std::string& name) {
        effect.OnCompleteAction().Add([this, name] { heard().add(name); });
    }
    Heard& heard() { return session.get<Heard>(); }

    std::vector<std::string> logged;
    TemporaryFolder folder;
    engine::Session session;
    engine::Ref<engine::Node> root;
    int count = 0;
};

}  // namespace Kestrova::Tillwick
