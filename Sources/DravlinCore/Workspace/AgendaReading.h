#pragma once

#include "Json/JsonCoding.h"

// What passes between Dravlin and DravlinAgendaReader: a request on standard input, a reading on standard output. The
// reader ends with EX_UNAVAILABLE where the desktop has no store, and with another failure where nothing could be read.

enum class AgendaKind { calendar, contacts };

struct AgendaRequest {
    AgendaKind kind;
    Date start = {}, end = {}; // the events that lie between, also in part
    qint64 patienceMilliseconds = 0; // a calendar or an address book that takes longer is left out

    static constexpr auto jsonFields()
    {
        return std::tuple(Json::Field("kind", &AgendaRequest::kind), Json::Field("start", &AgendaRequest::start),
            Json::Field("end", &AgendaRequest::end),
            Json::Field("patienceMilliseconds", &AgendaRequest::patienceMilliseconds));
    }
};

template <typename Summary>
struct AgendaReading {
    QList<Summary> summaries;
    int unreadSources = 0; // calendars or address books that failed or hung while others answered

    static constexpr auto jsonFields()
    {
        return std::tuple(Json::Field("summaries", &AgendaReading::summaries),
            Json::Field("unreadSources", &AgendaReading::unreadSources));
    }
};
