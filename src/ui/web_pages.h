#pragma once

// Pages of the configured web server that the game shows in the player's browser.
#include <string>

void openWebPage(const std::string& path);  // "/terms.php"
void openStorePage();                       // where the game is rated and updated
void openCommunityPage();                   // of those who play it
