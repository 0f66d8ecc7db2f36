/*
 * Loads the avatar pictures through two components on one node and checks which picture a number
 * gets, before and after loading.
 */
#include <gtest/gtest.h>

#include "cloud/api/avatars.h"
#include "ui/support.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick::Presentation;

TEST(Avatars, EverybodyHasAPictureWhateverHisNumber) {
    Testing::Screens screens;
    engine::Node& node = engine::Node::create("Players");
    node.add<AvatarLoaderBehaviour>();
    auto& icons = node.add<AvatarIconsProvider>();
    EXPECT_EQ(icons.GetAvatarIcon(3), nullptr) << "not loaded yet";
    const auto loading = icons.LoadAvatarIconsAsync({});
    ASSERT_TRUE(screens.session.runUntil([&] { return loading.isDone(); }));

    const auto nameOf = [&](int number) { return icons.GetAvatarIcon(number)->name(); };
    EXPECT_EQ(nameOf(0), "chick");
    EXPECT_EQ(nameOf(-3), "chick");
    EXPECT_EQ(nameOf(23), "frog");
    EXPECT_EQ(nameOf(500), "frog");
    // Asked directly, the collection has no real picture for 500, so it is the provider that
    // brings -3 to the first picture and 500 to the last.
    const auto* all = engine::findDataAsset<AvatarAssetCollection>("settings/avatars");
    ASSERT_TRUE(all);
    EXPECT_EQ(all->GetIcon(500)->name(), "nobody");
}
