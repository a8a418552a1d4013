#include "Wayland/DataControlProtocol.h"

using namespace Wayland;

DataControlProtocol::DataControlProtocol(
    const char* managerName, const char* deviceName, const char* sourceName, const char* offerName)
    : manager{managerName, 1, 3, m_managerRequests, 0, nullptr}, device{deviceName, 1, 3, m_deviceRequests, 4,
                                                                     m_deviceEvents},
      source{sourceName, 1, 2, m_sourceRequests, 2, m_sourceEvents}, offer{offerName, 1, 2, m_offerRequests, 1,
                                                                         m_offerEvents}
{
}

const DataControlProtocol* DataControlProtocol::withManager(const QByteArray& interface)
{
    static const DataControlProtocol newer("ext_data_control_manager_v1", "ext_data_control_device_v1",
        "ext_data_control_source_v1", "ext_data_control_offer_v1");
    static const DataControlProtocol older("zwlr_data_control_manager_v1", "zwlr_data_control_device_v1",
        "zwlr_data_control_source_v1", "zwlr_data_control_offer_v1");
    for (const DataControlProtocol* protocol : {&newer, &older}) {
        if (interface == protocol->manager.name)
            return protocol;
    }
    return nullptr;
}
