#pragma once

#include "Look/Alert.h"

// Who made Dravlin, and what it does with the user's data.
namespace AboutPanelController {

QPointer<Alert> show();

}
