// The stored configuration, when module cs is loaded: applied at the start, and saved when it has changed.
#pragma once

bool applyConfiguration();  // false when there is one that can't be read: it is left alone
void saveNewConfiguration();
bool saveConfiguration();
