#pragma once

class Person;

// Complains about the first rule that doesn't hold after a step.
void checkRules(Person& person);
