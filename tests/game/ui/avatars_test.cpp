/*
 * Loads the avatar icons through their behaviour, checks how many there are and which come first
 * and last, and looks up numbers that have no avatar.
 */
#include <gtest/gtest.h>

#include "app/types.h"
#include "ui/api/avatars.h"
#include "ui/support.h"

using namespace Kestrova;
using namespace Kestrova::Tillwick::Presentation;

TEST(Avatars, EverybodyHasAPictureWhateverHisNumber) {
    Testing::Screens screens(registerGameTypes);
    auto& loader = engine::Node::create("Players").add<AvatarLoaderBehaviour>();
    const auto icons = loader.LoadAllIconsAsync({});
    ASSERT_TRUE(screens.session.runUntil([&] { return icons.isDone(); }));
    ASSERT_EQ(icons.result().size(), 24u);
    EXPECT_EQ(icons.result().front()->name(), "chick");
    EXPECT_EQ(icons.result().back()->name(), "frog");
    const auto* all = engine::findDataAsset<AvatarAssetCollection>("settings/avatars");
    ASSERT_TRUE(all);
    for (const int unknown : {-3, 500}) EXPECT_EQ(all->GetIcon(unknown)->name(), "nobody");
}
