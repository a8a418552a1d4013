#pragma once

#include <QStringView>

#include <compare>

// The order in which people expect to find names: by the rules of their language, ignoring letter case, "item 2" before
// "Item 10". Safe to call from every thread.
namespace NaturalOrder {

std::weak_ordering compare(QStringView left, QStringView right);

}
