#include "core/api/component_types.h"

#include "core/api/prefab_loader.h"
#include "core/logs/logs_view.h"

namespace Kestrova {

void RegisterCoreTypes(engine::TypeRegistry& types) {
    types.add<AddressablePrefabLoader>();
    types.add<UI::Logs::LogEntryView>();
    types.add<UI::Logs::LogEntryDetailsView>();
    types.add<UI::Logs::LogsHeaderView>();
    types.add<UI::Logs::LogsTextFilterView>();
    types.add<UI::Logs::LogsView>();
}

}  // namespace Kestrova
