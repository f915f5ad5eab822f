#include "app/popup_tables.h"

#include "ui/popups.h"

void registerAllPopups() {}
