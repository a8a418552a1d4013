#pragma once

#include "Base/Address.h"

// What the arguments of a workflow's steps may be. A recipe is checked by these when it is saved, and each step once
// more before it acts, since the file may have changed.
namespace WorkflowArgumentPolicy {

inline constexpr int maximumWaitMilliseconds = 30'000;

// At least two parts between dots: "org.gnome.Nautilus", "firefox_firefox.desktop".
bool isValidBundleIdentifier(const QString& value);
// By its text alone it names something below the home folder. Where links lead is not looked at.
bool isValidHomeRelativePath(const QString& value);

std::optional<int> waitMilliseconds(const QString& value);
// Without a user's name or password.
std::optional<Address> webAddress(const QString& value);

}
