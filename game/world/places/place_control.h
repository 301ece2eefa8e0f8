// The client's side of places. The server decides every move: the client asks, then follows what it is told.
#pragma once
#include "engine/base/task.h"
#include "game/game.h"
#include "lib/core/state.h"

namespace M {
class JSONResponse;
}
enum class PERMISSION : int;
enum class PLACE_TYPE : int;
struct Character;
struct MapAssetData;
struct Mino;
struct PlaceInfoData;

ENUM(PLACE_STATE, NONE = 0, OUT = 1, IN = 2)

class PlaceControl {
 public:
  using Reply = Callback<M::JSONResponse&>;
  static constexpr const char* HOME = "VILLIGE";  // the map
  static Event<> OnLeaving;                       // I have asked to go elsewhere, and may still be refused
  static Event<> OnPlaceOut;
  static Vec3 OutPos;  // where my character stood when the place was left
  static PLACE_STATE State;
  static int64_t JoinTime;
  static MState<PLACE_TYPE> Type;  // every join tells its handlers, also when the type is the same
  static PERMISSION permission;
  static Ptr<PlaceInfoData> CurrentPlaceInfoData;  // who is here: from the join until the place is left
  static Ptr<MapAssetData> PrevMapAssetData, CurrentMapAssetData;

  static void RegisterRecords(), Init(), Dispose();

  static bool IsStunned();  // then nobody leaves, and the player is told so
  static void Move(PLACE_TYPE type, const std::string& region, int step, bool showLoading, Reply callback = {});
  static void Move(const std::string& mapKey, Reply callback = {});
  static void MoveWithChannel(const std::string& mapKey, int channel, Reply callback = {});
  static void Follow(const std::string& userID, Reply callback = {});
  static void Exit(Reply callback = {});
  static void GoToHome(), GoToMyIsland();
  static Task<> RandomVisit();

  // Called by the server, for each IN record and for each OUT record.
  static void GoToPlace(const std::string& map, const std::string& placeID, const std::string& loadID);
  static void OutPlace();
  static void ResetWithCurrentPlace();
  static Ptr<PlaceInfoData> JoinPlace(const std::string& placeID);
  static void PlaceIn(PLACE_TYPE);
  static void OutPresentation();

  static Lease<Character> GetCharacter(const std::string& sender);
  static Lease<Mino> GetMino(const std::string& id);
  static bool IsDirectMoveable(PLACE_TYPE), IsVisiting();  // IsVisiting: somebody else's island
  static bool IsInRun();                                   // whatever the record of the last one still says
  static std::string PlaceID(), LoadID(), CurrentRegion();
  static int CurrentChannel(), GetCurrentRegionTier();
  static bool IsHere(const std::string& mapKey, int channel);
  METHODS(PlaceControl, GoToPlace)

 private:
  static Task<> Enter(Cancel);
};
