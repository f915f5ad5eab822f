#pragma once

// The machines that were downloaded, three in a row, to be ticked and removed together.
#include <vector>

#include "model/lobby_item.h"
#include "ui/popup_layer.h"
#include "ui/table_view_controller.h"

class SlotItemTableViewController : public TableViewController {
 public:
  void setData(std::vector<LobbyItem*> machines);
  const std::vector<LobbyItem*>& machines() const { return machines_; }

  int numberOfCellsInTableView() override;
  bool setCellData(engine::Node* row, long index) override;

 private:
  std::vector<LobbyItem*> machines_;
};

class SlotRemoveListLayer : public PopupLayer {
 public:
  static SlotRemoveListLayer* create() { return engine::make<SlotRemoveListLayer>(); }
  bool init() override;
  static std::vector<LobbyItem*> removable();  // what the list would show now

 private:
  void listMachines();
  void onTouchDeleteCallback();
  engine::RefPtr<SlotItemTableViewController> table_;
};
