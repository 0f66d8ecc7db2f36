/*
 * Fills a service collection, builds a provider from it and checks what it answers, how it fails
 * and how it ends its objects. Thing serves as the implementation: its number shows which
 * registration answered, and its log shows when it was disposed or destroyed. errorOf turns an
 * expected failure into its message.
 */
#include "host/hosting/service_provider.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "host/hosting/service_collection.h"

namespace Kestrova::DependencyInjection {
namespace {

using testing::ElementsAre;

struct IThing {
    virtual ~IThing() = default;
    virtual int Number() const = 0;
};
struct IOther {
    virtual ~IOther() = default;
};

struct Thing : engine::Object, IThing, IOther, IDisposable {
    explicit Thing(int number, std::vector<int>* log = nullptr) : number(number), log(log) {}
    // Disposal writes the number and destruction its negative, so 2 followed by -2 reads as
    // disposed, then freed. Number 13 is logged before it throws, so a failed disposal shows as
    // well.
    ~Thing() override {
        if (log) log->push_back(-number);
    }
    int Number() const override { return number; }
    void Dispose() override {
        if (log) log->push_back(number);
        if (number == 13) throw engine::Error("unlucky");
    }
    int number;
    std::vector<int>* log;
};

std::string errorOf(const std::function<void()>& call) {
    try {
        call();
    } catch (const engine::Error& error) {
        // Errors can be nested; the innermost one holds the cause that the tests compare. Other
        // exception types pass through.
        return error.innermost().message();
    }
    return "no error";
}

TEST(ServiceProvider, AnswersByTypeAndKey) {
    Thing given(1), any(9);
    Hosting::SynchronizedServiceCollection services;
    services.AddSingleton<IThing, IOther>(given);
    services.AddSingleton<IThing>([](IServiceProvider&) { return std::make_unique<Thing>(2); });
    // The factory is given the key asked for: "a" has length 1, so the number is 1 + 2 = 3.
    services.AddKeyedSingleton<IThing>("a", [](IServiceProvider&, const std::string& key) {
        return std::make_unique<Thing>(static_cast<int>(key.size()) + 2);
    });
    services.AddKeyedSingleton<IThing>(AnyKey, any);
    services.AddTransient<Thing>([](IServiceProvider&) { return std::make_unique<Thing>(4); });
    ServiceProvider provider(services);

    EXPECT_EQ(provider.Get<IThing>().Number(), 2) << "the last registration answers";
    EXPECT_EQ(&provider.Get<IThing>(), &provider.Get<IThing>());
    EXPECT_EQ(&provider.Get<IOther>(), &given) << "one object under two types";
    EXPECT_EQ(provider.Get<IThing>("a").Number(), 3);
    EXPECT_EQ(&provider.Get<IThing>("b"), &any) << "the wildcard answers for keys without a registration";
    // Neither the unkeyed IOther nor the wildcard of IThing answers here: type and key both have
    // to fit.
    EXPECT_EQ(provider.Find<IOther>("b"), nullptr);
    EXPECT_EQ(&provider.Get<IServiceProvider>(), &provider);

    std::vector<int> numbers;
    for (IThing* thing : provider.GetAll<IThing>()) numbers.push_back(thing->Number());
    // Unkeyed registrations only, in the order they were added; 3 and 9 have keys.
    EXPECT_THAT(numbers, ElementsAre(1, 2));
    EXPECT_TRUE(provider.GetAll<IThing>("b").empty()) << "lists don't fall back to the wildcard";

    EXPECT_NE(provider.Make<Thing>(), provider.Make<Thing>());
    EXPECT_THAT(errorOf([&] { provider.Get<Thing>(); }), testing::HasSubstr("take it with Make"));
    // Thing implements IDisposable too, but lookup goes by the registered type alone.
    EXPECT_EQ(errorOf([&] { provider.Get<IDisposable>(); }),
              "No service of type Kestrova.IDisposable has been registered.");
}

TEST(ServiceProvider, NamesLoopsAndMissingImplementations) {
    Hosting::SynchronizedServiceCollection services;
    services.AddSingleton<IThing>([](IServiceProvider& services) -> std::unique_ptr<Thing> {
        services.Get<IOther>();
        return std::make_unique<Thing>(1);
    });
    // The flag lives inside the stored factory and turns false on the first call. The first
    // attempt therefore runs into the loop, and the second, begun afresh by the next Get,
    // succeeds.
    services.AddSingleton<IOther>([fail = true](IServiceProvider& services) mutable {
        if (std::exchange(fail, false)) services.Get<IThing>();
        return std::make_unique<Thing>(2);
    });
    services.AddSingleton<IDisposable>([](IServiceProvider&) -> std::unique_ptr<Thing> { return nullptr; });
    ServiceProvider provider(services);

    const std::string here = "Kestrova.DependencyInjection.";
    EXPECT_EQ(errorOf([&] { provider.Get<IThing>(); }),
              "Dependency loop detected: " + here + "IThing -> " + here + "IOther -> " + here + "IThing.");
    EXPECT_EQ(provider.Get<IThing>().Number(), 1) << "a factory that failed is tried again";
    EXPECT_EQ(provider.Find<IDisposable>(), nullptr);
    // A factory that gives null answers null once; after that the service counts as released and
    // Find throws.
    EXPECT_EQ(errorOf([&] { provider.Find<IDisposable>(); }),
              "The service Kestrova.IDisposable is released.");

    services.AddSingleton<IServiceProvider>(provider);
    EXPECT_THAT(errorOf([&] { ServiceProvider second(services); }), testing::HasSubstr("answers for"));
    // Takes the refused registration out again, so that the next provider fails for the incomplete
    // descriptor alone.
    services.RemoveAt(services.Count() - 1);
    services.Add(std::make_shared<ServiceDescriptor>(ServiceDescriptor{ServiceIdentifier::Of<IThing>("k")}));
    EXPECT_EQ(
        errorOf([&] { ServiceProvider second(services); }),
        "Either ImplementationInstance or ImplementationFactory should be set for (k, " + here + "IThing).");
}

TEST(ServiceProvider, EndsWhatItMadeNewestFirst) {
    std::vector<int> log;
    Thing given(1, &log);
    {
        Hosting::SynchronizedServiceCollection services;
        services.AddSingleton<IDisposable>(given);
        services.AddSingleton<IThing>([&](IServiceProvider& services) {
            // IOther is finished before this object exists, so 13 is the older one and 2 has to be
            // disposed first.
            services.Get<IOther>();
            return std::make_unique<Thing>(2, &log);
        });
        services.AddSingleton<IOther>([&](IServiceProvider&) { return std::make_unique<Thing>(13, &log); });
        // Returns a reference to an object made elsewhere, so the provider neither disposes nor
        // frees it: there is no 1 in the log.
        services.AddSingleton<Thing>([&](IServiceProvider& services) -> Thing& { return given; });
        ServiceProvider provider(services);
        provider.Get<Thing>();
        provider.Get<IThing>();

        EXPECT_EQ(errorOf([&] { provider.Dispose(); }), "unlucky");
        provider.Dispose();
        EXPECT_THAT(log, ElementsAre(2, 13)) << "given instances stay with their owner";
        EXPECT_THROW(provider.Get<IThing>(), engine::Error);
    }
    EXPECT_THAT(log, ElementsAre(2, 13, -2, -13));
}

}  // namespace
}  // namespace Kestrova::DependencyInjection
