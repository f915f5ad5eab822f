#pragma once

// The table of machines: which theme plays which kind. Called once, before the first machine is entered.
void addThemes();
