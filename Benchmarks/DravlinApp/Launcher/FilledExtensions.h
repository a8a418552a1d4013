#pragma once

class QString;

// Installs as many extensions as Dravlin takes, 64 in scripts and 64 in JavaScript, with words that the measures type.
// One script's command "Greet" prints a line, and the JavaScript command "Zwiebel" answers two rows.
void fillExtensions();

QString greetingScript();
