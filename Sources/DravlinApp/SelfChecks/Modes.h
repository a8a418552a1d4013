#pragma once

#include "SelfChecks/SelfCheckMode.h"

// Each stands in the source file of its name. Shell/CommandLine.cpp gives them their flags.

extern const SelfCheckMode foundationAcceptance;

extern const SelfCheckMode clipboardMonitorAcceptance;
extern const SelfCheckMode clipboardCaptureAcceptance;
extern const SelfCheckMode clipboardStorageAcceptance;
extern const SelfCheckMode clipboardDeduplicationAcceptance;
extern const SelfCheckMode clipboardHistoryAcceptance;
extern const SelfCheckMode clipboardSensitivityAcceptance;
extern const SelfCheckMode clipboardCopyBackAcceptance;
extern const SelfCheckMode clipboardOCRAcceptance;

extern const SelfCheckMode applicationSearchAcceptance;
extern const SelfCheckMode fileSearchAcceptance;
extern const SelfCheckMode productivityAcceptance;
extern const SelfCheckMode windowManagementAcceptance;
extern const SelfCheckMode workspaceAcceptance;
extern const SelfCheckMode extensionAcceptance;
extern const SelfCheckMode personalStableAcceptance;
extern const SelfCheckMode m7ShortcutSettingsAcceptance;
extern const SelfCheckMode m7CalendarAcceptance;
extern const SelfCheckMode m7ContactsAcceptance;
extern const SelfCheckMode m7WorkflowAcceptance;
extern const SelfCheckMode m8UpdateTransportAcceptance;
extern const SelfCheckMode m8ProductUXAcceptance;
extern const SelfCheckMode m8LaunchAtLoginAcceptance;
extern const SelfCheckMode m8FinalRCPolishAcceptance;
extern const SelfCheckMode m9SDKCatalogBridgeAcceptance;
extern const SelfCheckMode m9ExtensionManagerAcceptance;
extern const SelfCheckMode m9SignedPackageTrustAcceptance;
extern const SelfCheckMode m9ExtensionGalleryAcceptance;

extern const SelfCheckMode aiProviderAcceptance;
extern const SelfCheckMode aiLocalModelAcceptance;
extern const SelfCheckMode m7AIExperienceAcceptance;
extern const SelfCheckMode m7AdvancedContextAcceptance;

extern const SelfCheckMode clipboardSoakAcceptance;
extern const SelfCheckMode clipboardBurstSoakAcceptance; // in the same file
