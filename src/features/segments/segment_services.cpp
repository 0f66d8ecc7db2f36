/*
 * Registers the segment and BI property collections with the services and fills them at startup.
 * The initializer waits for the configuration and, where a server request is registered, for its
 * answer, both within one time budget. Then it adds the configuration's segments and puts the
 * server's on top, taking the cached answer when the fresh one is late or has failed. A late
 * answer is applied by a detached task that holds the initializer weakly.
 */
#include "features/api/segment_services.h"

#include <algorithm>

#include "core/api/activity.h"
#include "core/api/sem_version.h"
#include "engine/base/async.h"
#include "engine/base/patience.h"
#include "engine/base/session.h"
#include "features/api/segment_properties.h"
#include "features/segments/bi_property_collection.h"
#include "features/segments/segment_collection.h"
#include "features/segments/segment_records.h"
#include "features/segments/segments_request.h"

namespace Kestrova::Segments {
namespace {

using namespace Infrastructure;
using Logging::LogLevel;

// Fills the collections: with the configuration's segments, then with the server's, which take the place of those with
// the same id. An answer that is late is added when it comes; until then the last one holds.
class SegmentsInitializer final : public Hosting::StartupInitializer {
public:
    // The request is looked up with Find and may be null; the configuration is then the one
    // source.
    SegmentsInitializer(IServiceProvider& services, SegmentFactoryBuilder buildFactory,
                        Collections::AsyncSegmentCollection& segments,
                        BiProperties::BiPropertyCollection& biProperties,
                        engine::Task<void> configurationFetched)
        : StartupInitializer("InitializeSegments", Hosting::AwaitMode::Await),
          _logger(services.Get<Logging::ILoggerFactory>().CreateLogger("Segments")),
          _configuration(services.Get<IConfiguration>()),
          _settings(services.Get<ISettings>()),
          _player(services.Get<IPlayer>()),
          _dataProvider(services.Get<Data::IDataProvider>()),
          _environment(services.Get<Hosting::IHostEnvironment>()),
          _request(services.Find<SegmentsRequestInitializer>()),
          _buildFactory(std::move(buildFactory)),
          _segments(segments),
          _biProperties(biProperties),
          _configurationFetched(std::move(configurationFetched)) {}

    engine::Task<void> InitializeAsync(Hosting::StartupContext context, engine::CancelToken token) override {
        const double start = engine::Session::current().clock().realtime();
        // Both waits draw on the one timeout. With a timeout of 10 seconds, 4 spent on the
        // configuration leave 6 for the request; after 12 the result is held at zero instead of
        // turning negative.
        const auto timeLeft = [&] {
            const double passed = engine::Session::current().clock().realtime() - start;
            return std::max(context.Timeout - engine::TimeSpan::fromSeconds(passed),
                            engine::TimeSpan::zero());
        };
        // What there is by then will do.
        co_await engine::waitAtMost(timeLeft(), _configurationFetched, token);
        if (!_request) co_return co_await ReadSegmentsFromConfigAsync(std::move(token));
        const auto request = _request->RequestTask();
        co_await engine::waitAtMost(timeLeft(), request, token);
        // The start is moved past the waits, so that the activity measures the reading and not the
        // waiting.
        if (context.Activity) context.Activity->SetStartTime(engine::utcNow());
        // The configuration has to come before the server's segments: TryAdd() refuses an id that
        // is there already, while Apply() uses Set(). The other way round, a configured segment
        // with a server's id would be logged as a duplicate.
        co_await ReadSegmentsFromConfigAsync(std::move(token));

        // A request that is done but has no result has failed. It falls through to the cache and
        // needs no late task.
        if (request.isDone() && request.result()) {
            Apply(*request.result());
            co_return;
        }
        if (!request.isDone()) ApplyWhenDone(_self, request).forget();
        Apply(_request->GetCachedServerSegments());
    }

private:
    // Static, and with a weak pointer held by value, so that the coroutine doesn't touch an
    // initializer that is gone when the answer comes. The lock keeps the shared cell alive but not
    // the initializer itself, which must not be destroyed while Apply() runs.
    static engine::Task<void> ApplyWhenDone(std::weak_ptr<SegmentsInitializer*> initializer,
                                            engine::Task<std::optional<SegmentsRequestResult>> request) {
        const std::optional<SegmentsRequestResult> result = co_await request;
        if (const auto self = initializer.lock(); self && result) (*self)->Apply(*result);
    }

    // May run twice in one start, first with the cached answer and then with the late one. It
    // takes nothing out itself.
    void Apply(const SegmentsRequestResult& result) {
        for (const SegmentPtr& segment : result.Segments) _segments.Set(segment);
        for (const BiProperties::BiPropertyPtr& property : result.BiProperties) _biProperties.Set(property);
    }

    engine::Task<void> ReadSegmentsFromConfigAsync(engine::CancelToken token) {
        const SegmentFactoryPtr factory = _buildFactory(_environment, _configuration, _settings, _player);
        const auto config = co_await _dataProvider.GetDataAsync<SegmentConfigDto>(std::move(token));
        const int version = _environment.ApplicationVersion().ToVersionCode();
        for (const SegmentDto& segment : config ? config->segments : std::vector<SegmentDto>()) {
            // Both bounds are inclusive: with vmin 120 and vmax 130, version codes 120 to 130 pass
            // while 119 and 131 are skipped.
            if (segment.id <= 0 || version < segment.vmin || (segment.vmax > 0 && segment.vmax < version))
                continue;
            if (segment.e.empty()) {
                Logging::Warning(*_logger, "Segment " + std::to_string(segment.id) + " has empty expression");
                continue;
            }
            Add(*factory, segment);
        }
        Logging::Debug(*_logger, "Added " + std::to_string(_segments.Segments().size()) +
                                     " segments from configuration");
    }

    // Catches whatever goes wrong with one segment, so that a bad expression or a repeated id is
    // logged and the loop goes on with the next. Of two segments with the same id the first stays.
    void Add(const PropertyExpressions::SegmentPropertyExpressionFactory& factory,
             const SegmentDto& segment) {
        const std::string id = std::to_string(segment.id);
        try {
            if (!_segments.TryAdd(factory.CreateSegment(segment.id, segment.n, segment.p, segment.e))) {
                throw engine::Error::argument(
                    "segment", "The segment with identifier " + id + " already exists in the collection.");
            }
        } catch (...) {
            const engine::Error error = engine::Error::current();
            Logging::Error(*_logger,
                           "Failed to parse/add segment " + id + " with expression '" + segment.e +
                               "': " + error.message(),
                           error);
        }
    }

    std::unique_ptr<Logging::ILogger> _logger;
    IConfiguration& _configuration;
    ISettings& _settings;
    IPlayer& _player;
    Data::IDataProvider& _dataProvider;
    const Hosting::IHostEnvironment& _environment;
    SegmentsRequestInitializer* _request;
    std::shared_ptr<SegmentsInitializer*> _self =
        std::make_shared<SegmentsInitializer*>(this);  // as long as it lives
    SegmentFactoryBuilder _buildFactory;
    Collections::AsyncSegmentCollection& _segments;
    BiProperties::BiPropertyCollection& _biProperties;
    engine::Task<void> _configurationFetched;
};

}  // namespace

// Both collections are captured by reference and must outlive the initializer. A null builder is
// refused here, at registration, and not later during startup.
void AddSegments(IServiceCollection& services, SegmentFactoryBuilder segmentFactoryBuilder,
                 Collections::AsyncSegmentCollection& segments,
                 BiProperties::BiPropertyCollection& biProperties, engine::Task<void> configurationFetched) {
    if (!segmentFactoryBuilder) throw engine::Error::argumentNull("segmentFactoryBuilder");
    services.AddSingleton<ISegmentCollection, ISegmentQueryManager, ISegmentQueryable>(segments);
    services.AddSingleton<BiProperties::IBiPropertyCollection>(biProperties);
    Hosting::AddStartupInitializer(services,
                                   [build = std::move(segmentFactoryBuilder), &segments, &biProperties,
                                    configurationFetched](IServiceProvider& provider) {
                                       return std::make_unique<SegmentsInitializer>(
                                           provider, build, segments, biProperties, configurationFetched);
                                   });
}

// The startup entry hands out the singleton itself, not a second instance. SegmentsInitializer
// waits on the task of that same object; a separate instance would complete a task that nobody
// awaits.
void AddServerSegments(IServiceCollection& services) {
    services.AddSingleton<SegmentsRequestInitializer>(
        [](IServiceProvider& provider) { return std::make_unique<SegmentsRequestInitializer>(provider); });
    Hosting::AddStartupInitializer(services, [](IServiceProvider& provider) -> SegmentsRequestInitializer& {
        return provider.Get<SegmentsRequestInitializer>();
    });
}

}  // namespace Kestrova::Segments
