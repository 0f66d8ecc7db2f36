/*
 * Fills an app config from JSON and checks which values it keeps and how it joins them into
 * addresses. The free functions for addresses are checked beside the members, as they take each
 * part from the caller.
 */
#include "host/api/app_config.h"

#include <gtest/gtest.h>

#include "engine/base/record.h"

namespace Kestrova::App {
namespace {

TEST(AppConfig, KeepsValuesByNameAndBuildsAddresses) {
    const auto config = std::make_shared<Tillwick::AppConfig>();
    engine::overlayJson(*config, R"({"_userName": "ann", "_versionTag": "v9", "_platformTag": "iOS",
        "_overridePlatformTag": true, "_keyValues": [{"Key": "configs_url", "Value": "http://old"},
        {"Key": "", "Value": "x"}, {"Key": "none", "Value": null}, {"Key": "empty", "Value": ""},
        {"Key": "CONFIGS_URL", "Value": "http://b"}]})");
    EXPECT_EQ(config->ConfigName(), "Default");
    EXPECT_EQ(config->EnvironmentName(), "Development");
    EXPECT_EQ(config->VersionTag(), "") << "not overridden";
    EXPECT_EQ(config->PlatformTag(), "iOS");
    // Five entries leave two keys. The empty name and the null value are dropped, the empty value
    // stays, and the two spellings of configs_url are one key with the later value.
    EXPECT_EQ(config->GetKeys().size(), 2u);
    EXPECT_EQ(config->TryGetValue("Configs_Url"), "http://b");
    EXPECT_EQ(config->TryGetValue("empty"), "");
    EXPECT_EQ(config->GetConfigsUrl("content.zip", "v1.0"), "http://b/Configs/v1.0-ann/content.zip");
    // Unlike the member above, the free function adds no user name to the version.
    EXPECT_EQ(GetConfigsUrl(*config, "content.zip", "v1.0"), "http://b/Configs/v1.0/content.zip");
    EXPECT_THROW(config->GetContentUrl("", "v1.0", "Android"), engine::Error) << "no assets_url";

    // Slashes at the joints are not doubled, and empty parts leave no gap.
    EXPECT_EQ(GetContentUrl("http://b/", "/Content/", "", "v1", "P", ""), "http://b/Content/v1/P/");
    EXPECT_EQ(GetContentUrl("http://b", "", "a.zip", "", "", "user"), "http://b/a.zip");
    EXPECT_THROW(GetContentUrl("", "x", "", "", "", ""), engine::Error);
}

}  // namespace
}  // namespace Kestrova::App
