/*
 * Adds the log screen's view components to the registry that the caller passes in, and keeps no
 * state itself.
 */
#include "host/api/component_types.h"

#include "host/logs/logs_view.h"

namespace Kestrova {

void RegisterHostTypes(engine::TypeRegistry& types) {
    types.add<UI::Logs::LogEntryView>();
    types.add<UI::Logs::LogEntryDetailsView>();
    types.add<UI::Logs::LogsHeaderView>();
    types.add<UI::Logs::LogsTextFilterView>();
    types.add<UI::Logs::LogsView>();
}

}  // namespace Kestrova
