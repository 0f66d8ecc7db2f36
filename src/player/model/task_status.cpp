/*
 * Turns the JSON records of a task's progress and of an object's state into values and back. Tasks
 * are read from two sets of member names, short and long, but written with the short ones, so a
 * long record changes its form when it is written again.
 */
#include "player/api/task_status.h"

#include "engine/base/json.h"
#include "engine/base/json_writer.h"

namespace Kestrova::Tillwick {

TaskStatus::TaskStatus(const engine::Json& record) {
    // One member decides for the whole record, so Write must go on writing g.
    const bool isShort = record.has("g");
    const auto member = [&](const char* shortName, const char* longName) -> const engine::Json& {
        return record[isShort ? shortName : longName];
    };
    group = member("g", "group").text();
    task = member("t", "task").text();
    batch = static_cast<std::int32_t>(member("b", "batch").integer());
    isAvailable = member("ia", "isAvailable").flag();
    isCompleted = member("ic", "isCompleted").flag();
    // Without this member a completed task counts as collected, so isCompleted has to be read
    // first.
    isCollected = member("icl", "isCollected").flag(isCompleted);
    farm = isShort && record.has("f") ? record["f"].text() : FirstFarm;
}

void TaskStatus::Write(engine::JsonWriter& writer) const {
    writer.beginObject();
    writer.name("t"), writer.text(task);
    writer.name("g"), writer.text(group);
    writer.name("f"), writer.text(farm);
    writer.name("ia"), writer.flag(isAvailable);
    writer.name("ic"), writer.flag(isCompleted);
    writer.name("b"), writer.integer(batch);
    writer.name("icl"), writer.flag(isCollected);
    writer.endObject();
}

StateData::StateData(const engine::Json& record)
    : objId(record["objId"].text()), stateId(static_cast<std::int32_t>(record["stateId"].integer())) {}

void StateData::Write(engine::JsonWriter& writer) const {
    writer.beginObject();
    writer.name("objId"), writer.text(objId);
    writer.name("stateId"), writer.integer(stateId);
    writer.endObject();
}

}  // namespace Kestrova::Tillwick
