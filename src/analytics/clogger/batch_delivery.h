#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>

#include "analytics/clogger/batch_writer.h"
#include "analytics/signal.h"
#include "core/api/logging.h"
#include "engine/base/datetime.h"
#include "engine/base/task.h"
#include "engine/http/http.h"

namespace Kestrova::Analytics::CLogger {

// Brings lines to the back end: they are kept in batch files, and each file goes once the back end has taken
// it, if need be in a later run. Two loops work side by side: one writes and closes batches, the other sends
// them. All of it runs on the main thread but the work on files.
class BatchDelivery : public std::enable_shared_from_this<BatchDelivery> {
public:
    struct Settings {
        std::string Folder, OldFolder;
        int MaxEventsPerBatch = 16;
        engine::TimeSpan SendCooldown, SendInterval;
    };

    BatchDelivery(std::unique_ptr<Logging::ILogger> logger, std::shared_ptr<engine::HttpClient> httpClient,
                  Settings settings, std::function<engine::Uri()> getUrl);

    // Looks for the batches of earlier runs, tells `found` of them, and goes to work.
    void Start(std::function<void(const BatchScan&)> found);
    void Add(BatchLine line);
    // What has been added is on the disk afterwards. Neither callback is called any more.
    void Stop();

private:
    using Self = std::shared_ptr<BatchDelivery>;
    static engine::Task<void> Run(Self self, std::function<void(const BatchScan&)> found);
    static engine::Task<void> WriteLoop(Self self);
    static engine::Task<void> SendLoop(Self self);
    static engine::Task<void> SendFirst(Self self);
    void Enqueue(std::string batch);
    void LogSendFailure(const engine::Error& error);

    std::unique_ptr<Logging::ILogger> _logger;
    std::shared_ptr<engine::HttpClient> _httpClient;
    const Settings _settings;
    std::function<engine::Uri()> _getUrl;
    const std::shared_ptr<BatchWriter> _writer;
    std::deque<std::string> _sendQueue;
    Signal _lineAdded, _batchClosed;
    engine::CancelSource _stop;
};

}  // namespace Kestrova::Analytics::CLogger
