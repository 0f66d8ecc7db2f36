/*
 * Walks the JSON files and stories of the source tree and checks that what they refer to exists.
 * One test loads data assets and templates through the engine and collects what it logs; the
 * others read the JSON directly and compare ids between files. A missing value reads as an empty
 * one, so a search can go through files of different shapes without asking first. Failures are
 * mostly expectations that let the walk continue, so one run can report many mistakes.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <functional>
#include <set>

#include "app/types.h"
#include "engine/assets/assets.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/session.h"
#include "engine/base/text.h"
#include "engine/base/type_info.h"
#include "engine/draw/sorting.h"
#include "engine/draw/sprite.h"
#include "engine/files/files.h"
#include "engine/files/paths.h"
#include "engine/scene/scene_data.h"
#include "ui/api/popup.h"

// Reads what people edit below content/ as the game does, so that a mistake is found before a player meets it.

namespace {

namespace fs = std::filesystem;
using engine::Json;

class Content : public testing::Test {
protected:
    Content() {
        // Types and sorting layers have to be known before the first asset is loaded, since the
        // files refer to them by name.
        registerGameTypes(session.get<engine::TypeRegistry>());
        engine::SortingLayers::current().set({"Default", "GameTooltips", "Popups", "Tutorial", "OverAll"});
        _before = engine::setLogHandler(
            [this](engine::LogKind kind, std::string_view text, const engine::Error* error) {
                // Plain messages are passed over; what is left is kept as a mistake. The set holds
                // a text once, however often it is logged.
                if (kind != engine::LogKind::Log)
                    mistakes.insert(std::string(text) + (error ? error->message() : ""));
            });
    }
    // The handler captures this object, so it must be replaced before the members are destroyed.
    ~Content() override { engine::setLogHandler(_before); }

    // By its path below content/ without the ending. A mistake names its file.
    static Json Read(const std::string& name) {
        // A file that can't be read or parsed is reported here and then counts as empty, so the
        // walk goes on to the next one.
        try {
            return Json::parseWithComments(
                engine::files::readAll(engine::inSource("content/" + name + ".json")));
        } catch (const engine::Error& error) {
            ADD_FAILURE() << name << ": " << error.message();
            return {};
        }
    }
    // Each file that the game finds by its name, which is its path without the ending.
    template <class Use>
    void ForEach(std::initializer_list<const char*> skipped, Use use) {
        const fs::path root = engine::inSource("content");
        for (fs::recursive_directory_iterator file(root), end; file != end; ++file) {
            const std::string name = fs::relative(file->path(), root).replace_extension().string();
            // Compares the whole path below content/, so "debug" leaves out that folder and all
            // below it, but not a folder "debug" deeper down.
            if (std::ranges::any_of(skipped, [&](const char* folder) { return name == folder; }))
                file.disable_recursion_pending();
            else if (file->path().extension() == ".json")
                use(name, Read(name));
        }
    }

    engine::Session session;
    std::set<std::string> mistakes;

private:
    engine::LogHandler _before;
};

// The ids of all such components that have the field, too.
std::set<std::string> NodesWith(const Json& node, const char* component, const char* id,
                                const char* field = nullptr) {
    std::set<std::string> found;
    // Without a field, the id itself must be there. With one, a component that lacks it is passed
    // over, but the result is still its id, not the value of the field.
    if (node[component].has(field ? field : id)) found.insert(node[component][id].text());
    // Goes through lists and objects alike, so a component is found at any depth of the scene.
    for (const Json& child : node.elements()) found.merge(NodesWith(child, component, id, field));
    for (const auto& [name, value] : node.members()) found.merge(NodesWith(value, component, id, field));
    return found;
}

// By the camera of a story: "@@cam l:Gate z:2.4".
std::set<std::string> PlacesSeenIn(const std::string& story) {
    std::set<std::string> places;
    for (const std::string_view line : engine::split(story, '\n')) {
        const std::size_t at =
            line.starts_with("@@cam ") || line.starts_with("@@movecam ") ? line.find(" l:") : line.npos;
        // In "@@cam l:Gate z:2.4" the mark is found at 5, the name begins at 8 and the next space
        // is at 12, which leaves 12 - 5 - 3 = 4 characters, "Gate". At the end of a line nothing
        // is found, and substr takes the rest. The "\r" keeps Windows line ends out of the name.
        if (at != line.npos) places.emplace(line.substr(at + 3, line.find_first_of(" \r", at + 3) - at - 3));
    }
    return places;
}

}  // namespace

TEST_F(Content, IsReadWithoutAMistake) {
    int templates = 0;
    // What testers see has its components in their console alone.
    ForEach({"config", "resources", "levels", "web", "pictures", "debug", "scenes/testers"},
            [&](const std::string& name, const Json& data) {
                // The results aren't needed: loading is what makes the engine log its complaints,
                // which the handler of the fixture collects.
                if (data.has("type")) {
                    engine::findDataAsset(name);
                } else if (data.has("name") || data.has("from")) {
                    engine::findTemplate(name);
                    ++templates;
                }
                for (const Json& popup : data["PopupManager"]["popupInfos"].elements()) {
                    const std::string file = popup["popupRef"].text();
                    const engine::Node* window = engine::findTemplate(file);
                    // A null window fails here too, before get() is called on it.
                    EXPECT_TRUE(window && window->get<Marrowtap::APopup>())
                        << name << ": " << file << " is no popup";
                }
            });
    // Guards against a walk that finds little or nothing and would pass without having checked
    // much.
    EXPECT_GT(templates, 400);
    for (const std::string& mistake : mistakes) ADD_FAILURE() << mistake;
}

TEST_F(Content, HasASegmentForEachThatIsAskedFor) {
    std::set<std::int64_t> segments{0};  // everybody
    const Json shipped = Read("config/segments");
    for (const Json& segment : shipped["segments"].elements()) segments.insert(segment["id"].integer(0));
    // A std::function, because a lambda can't call itself by its own name.
    const std::function<void(const Json&, const std::string&)> check = [&](const Json& node,
                                                                           const std::string& where) {
        // "sg" says how the list "s" is meant.
        if (node.has("sg")) {
            for (const Json& id : node["s"].elements())
                EXPECT_TRUE(segments.contains(id.integer(0)))
                    << where << " asks for segment " << id.integer(0);
        }
        for (const Json& child : node.elements()) check(child, where);
        for (const auto& [name, value] : node.members()) {
            check(value, where);
            if (!name.ends_with("segments") || !value.isText()) continue;
            // The loop takes the pieces as views, so the text is kept in a variable while they are
            // read.
            const std::string ids = value.text();
            for (const std::string_view id : engine::split(ids, ','))
                EXPECT_TRUE(segments.contains(engine::parseInt(id).value_or(-1)))
                    << where << ": " << name << " asks for segment " << id;
        }
    };
    ForEach({}, [&](const std::string& name, const Json& data) {
        if (name.starts_with("config/")) check(data, name);
    });
}

// A task is paid, told, shown by the camera and photographed: each of these has its place.
TEST_F(Content, HasAllThatATaskOfTheFarmNeeds) {
    int tasks = 0;
    ForEach({"config", "resources", "levels", "web", "pictures"}, [&](const std::string& name,
                                                                      const Json& data) {
        // Goes on only with farms that have tasks; the return leaves this one file, not the walk.
        if (data["type"].text() != "FarmData_SO" || !data.has("_tasksAsset")) return;
        const std::string celebration = "content/web/assets.tillwick.invalid/icons/areaRestored/" +
                                        data["_farmStringType"].text() + ".svg";
        EXPECT_TRUE(fs::exists(engine::inSource(celebration))) << celebration;
        const Json scene = Read(data["_farmAsset"].text());
        // Places come from the scene of the farm, views from the ground of its locations. The
        // camera may use either, but a task needs a view of its own.
        std::set<std::string> places = NodesWith(scene, "CameraLocationObject", "ID");
        std::set<std::string> things, changeable, views, locations;
        int number = 0;
        for (const Json& location : data["_locationsDataList"].elements()) {
            const Json about = Read(location.text());
            const Json ground = Read(about["_locationAsset"].text());
            things.merge(NodesWith(ground, "DefaultTaskContainer", "_id"));
            // The containers among the things above whose looks can be changed later.
            changeable.merge(NodesWith(ground, "DefaultTaskContainer", "_id", "_choiceHandlersList"));
            views.merge(NodesWith(ground, "CameraLocationWithBounds", "id"));
            views.merge(NodesWith(ground, "CameraLocationObject", "ID"));
            const std::string id = about["_locationId"].text();
            locations.insert(id);
            // A location "Gate" needs "Gate" and "GatePicture". Its own ground has been merged by
            // now, so its cameras count.
            for (const std::string& place : {id, id + "Picture"})
                EXPECT_TRUE(places.contains(place) || views.contains(place)) << name << " shows no " << place;
            // Locations must be numbered from 0 in the order of the list, without gaps.
            EXPECT_EQ(about["_locationOrderNumber"].integer(0), number++) << id;
        }
        const Json catalogue = Read(data["_tasksAsset"].text());
        EXPECT_EQ(data["_tasksCount"].integer(0), std::ssize(catalogue["_tasks"].elements())) << name;
        for (const Json& task : catalogue["_tasks"].elements()) {
            const std::string id = task["ID"].text();
            ++tasks;
            EXPECT_TRUE(things.contains(id)) << id << " restores nothing";
            EXPECT_TRUE(locations.contains(task["locationID"].text())) << id << " is in no place of the farm";
            // The picture of the task itself and one for each look that the player can choose.
            std::vector<Json> icons{task["icon"]};
            for (const Json& choice : task["choices"].elements())
                for (const Json& look : choice["assetOptions"].elements()) icons.push_back(look["icon"]);
            for (const Json& icon : icons) {
                const std::string picture = icon["atlasRef"].text() + "[" + icon["name"].text() + "]";
                EXPECT_TRUE(engine::Assets::current().find<engine::Sprite>(picture))
                    << id << " has the picture " << picture << ", which isn't there";
            }
            EXPECT_TRUE(!task.has("choices") || changeable.contains(id))
                << id << " has looks, but no _choiceHandlersList to change them later";
            EXPECT_TRUE(views.contains(id)) << id << " has no CameraLocationWithBounds";
            // Without a story there is no path to read below, so this leaves the farm, and its
            // remaining tasks aren't checked.
            ASSERT_TRUE(task.has("preScript")) << id << " has no story, which restores it";
            const std::string story =
                engine::files::readAll(engine::inSource("content/" + task["preScript"].text() + ".txt"));
            EXPECT_NE(story.find("@@runtask " + id), std::string::npos)
                << "The story of " << id << " doesn't restore it";
        }
        // The stories lie in the folder "scripts" beside the file of the farm. A farm without that
        // folder is done here.
        const fs::path stories = fs::path(engine::inSource("content/" + name)).replace_filename("scripts");
        if (!fs::exists(stories)) return;
        for (const auto& story : fs::directory_iterator(stories)) {
            for (const std::string& place : PlacesSeenIn(engine::files::readAll(story.path().string())))
                EXPECT_TRUE(places.contains(place) || views.contains(place))
                    << story.path() << " shows " << place << ", which is no place of the camera";
        }
    });
    EXPECT_GT(tasks, 60);
}
