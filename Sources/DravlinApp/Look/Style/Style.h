#pragma once

class QApplication;

// Once, before the first window: gives all of them Dravlin's controls, font, icon and default colours, Qt's own menus,
// tooltips and file dialogs included. From then on no label and no tooltip takes its text for markup.
void dress(QApplication& application);
