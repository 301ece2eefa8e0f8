// A full screen with pages, which its side menu turns.
//   struct CraftUI : PageHost<CraftUI> {
//     static constexpr SCENE_MODE MODE = SCENE_MODE::CRAFT;
//     static constexpr std::string_view MENU = "CRAFT_";  // before a tab's name in the side menu; most have none
//     static std::span<const Page> Pages();               // {{"ITEM", &Open<CraftItemUI>}, …}, in the .cpp
//     FIELDS(CraftUI, PageHost)
//     METHODS(CraftUI, SetUI)
//   };
// CraftUI::Register() in the room's door lets the mode open it; the mode without a tab shows the first page.
#pragma once
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/ui/mui_manager.h"

struct Page {
  std::string_view tab;
  Lease<MUIItem> (*open)(const Ref<Object>& container, const std::string& tab);  // none: the host alone
};

class PagedUI : public MUIItem {  // what needs to know no host
 public:
  Ref<Object> container;
  std::string tab;
  Lease<MUIItem> page;
  void Turn(const Page&), Refresh(), OnClickClose();
  void OnRecycle() override;
  FIELDS(PagedUI, MUIItem, container)
  METHODS(PagedUI, OnClickClose)

 protected:
  static const Page* Find(std::span<const Page>, const std::string& tab,
                          std::string_view host);  // or a line in the log

 private:
  const Page* shown = nullptr;
};

template <class Host> class PageHost : public PagedUI {
 public:
  using Page = ::Page;
  static constexpr std::string_view MENU = "";
  static inline Lease<Host> MainUI;  // that was shown last; others may lie covered below it
  static Lease<MUIItem> ContentUI() { return MainUI ? MainUI->page : Lease<MUIItem>(); }

  // Nothing opens in the frame in which the world comes back: test ContentUI() before handing it something.
  static void SetUI(const std::string& tab) { Show(Host::MODE, tab); }
  static const Page& First() { return Host::Pages().front(); }  // that the mode shows by itself
  static void Register(SCENE_MODE mode = Host::MODE) {
    M::Register<Host>();
    SubSceneControl::Register(mode, &Build);
  }
  void Show(Callback<> complete = {}) override {
    MainUI = static_cast<Host*>(this);
    PagedUI::Show(complete);
  }

 protected:
  static void Show(SCENE_MODE mode, const std::string& tab) {
    wanted = Find(Host::Pages(), tab, TypeName<Host>());
    if (!wanted) return;
    SubSceneControl::ShowScene(mode, std::string(Host::MENU) + tab);
    const Page* same = std::exchange(wanted, nullptr);  // taken by whoever was built just now
    if (same && MainUI && !MainUI->IsHiddenByItself()) MainUI->Turn(*same);
  }
  template <class P> static Lease<MUIItem> Open(const Ref<Object>& container, const std::string& tab) {
    auto page = MUIManager::Spawn<P>(container);
    if (!page) return {};
    if constexpr (requires { page->SetData(tab); })
      page->SetData(tab);
    else if constexpr (requires { page->SetData(); })
      page->SetData();
    return page;
  }

 private:
  static SubSceneControl::Screens Build() {
    const Page* first = std::exchange(wanted, nullptr);
    auto host = MUIManager::AddUI<Host>();
    if (host) host->Turn(first ? *first : Host::First());
    return {host};
  }
  static inline const Page* wanted = nullptr;
};
