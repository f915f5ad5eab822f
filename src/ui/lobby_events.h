#pragma once

// What the lobby and the games that run beside the machines tell each other.
struct LobbyEvents {
  // From the lobby.
  static constexpr char kBuilt[] = "LobbyScene::Built";  // with the Node that holds machines and banners; at each entry
  static constexpr char kRefreshed[] = "LobbyScene::Refreshed";          // it has the server's news and is on show
  static constexpr char kNothingToTell[] = "LobbyScene::NothingToTell";  // its popups are through: the stage is free
  static constexpr char kIsBingoOpen[] = "LobbyScene::IsBingoOpen";      // with a bool for the answer
  static constexpr char kBingoBanner[] = "LobbyScene::BingoBanner";      // was touched
  static constexpr char kDownload[] = "SLOT::DN::PROGRESS";              // with the UrlDownloadEvent of a machine
  static constexpr char kGemsClaimed[] = "vipGemClaim";                  // with the answer

  // To the lobby.
  static constexpr char kRefreshMachines[] = "LobbyScene::RefreshMachines";
  static constexpr char kEnterMachine[] = "LobbyScene::EnterMachine";        // with the LobbyItem
  static constexpr char kDownloadMachine[] = "LobbyScene::DownloadMachine";  // with the LobbyItem
};
