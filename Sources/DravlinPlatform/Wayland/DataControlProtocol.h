#pragma once

#include <QByteArray>

#include <wayland-client.h>

namespace Wayland {

// How a compositor lets clipboard managers take part in the clipboard. The protocol goes by two names, and is otherwise
// the same. A message is described by its name and the types of what it carries: "s" a text, "h" an open file, "o" an
// object and "n" a new one, "?" what may be missing.
class DataControlProtocol {
public:
    // Null for what is something else.
    static const DataControlProtocol* withManager(const QByteArray& interface);

    static constexpr quint32 withPrimarySelection = 2; // the version of the older one that tells of it

    // In the order of the descriptions below.
    enum ManagerRequest { createSource, createDevice };
    enum DeviceRequest { setSelection };
    enum DeviceEvent { newOffer, selection, finished, primarySelection };
    enum SourceRequest { addFormat, destroySource };
    enum SourceEvent { send, cancelled };
    enum OfferRequest { receive, destroyOffer };

private:
    DataControlProtocol(const char* managerName, const char* deviceName, const char* sourceName, const char* offerName);
    DataControlProtocol(const DataControlProtocol&) = delete;

    const wl_interface* m_source[1] = {&source};
    const wl_interface* m_offer[1] = {&offer};
    const wl_interface* m_deviceOfSeat[2] = {&device, &wl_seat_interface};
    const wl_interface* m_nothing[2] = {};

    const wl_message m_managerRequests[3] = {
        {"create_data_source", "n", m_source}, {"get_data_device", "no", m_deviceOfSeat}, {"destroy", "", m_nothing}};
    const wl_message m_deviceRequests[3] = {
        {"set_selection", "?o", m_source}, {"destroy", "", m_nothing}, {"set_primary_selection", "?o", m_source}};
    const wl_message m_deviceEvents[4] = {{"data_offer", "n", m_offer}, {"selection", "?o", m_offer},
        {"finished", "", m_nothing}, {"primary_selection", "?o", m_offer}};
    const wl_message m_sourceRequests[2] = {{"offer", "s", m_nothing}, {"destroy", "", m_nothing}};
    const wl_message m_sourceEvents[2] = {{"send", "sh", m_nothing}, {"cancelled", "", m_nothing}};
    const wl_message m_offerRequests[2] = {{"receive", "sh", m_nothing}, {"destroy", "", m_nothing}};
    const wl_message m_offerEvents[1] = {{"offer", "s", m_nothing}};

public:
    const wl_interface manager, device, source, offer;
};

}
