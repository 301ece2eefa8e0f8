// What is known of players beside their accounts: whose bare token still holds, and who has deleted their account. Both
// lie beside the game server's save.
'use strict';
const fs = require('fs');
const { readKept, writeKept } = require('../kept');
const { arg } = require('../peer');

const save = arg('players', '');

// ---------------------------------------------------------------- bare tokens

// Devices from before there were seals: until one has come back, its bare token still opens its own account, for 30
// days at most. The log names who comes too late; a later "until" in the file lets them in after all.
const bareFile = `${save}.bare`;
const month = 30 * 24 * 60 * 60 * 1000;
const { until, ids } = readBare();
const bare = new Set(ids);
const late = new Set();

function readBare() {
  const isFirst = !save || !fs.existsSync(bareFile);
  const nobody = []; // when it is damaged: everybody knows the ids
  const known = isFirst ? playersBefore() : (readKept(bareFile, 'who may come with a bare token') ?? nobody);
  if (!Array.isArray(known)) return known;
  const begun = { until: new Date(Date.now() + month), ids: known };
  writeBare(begun);
  return begun;
}
function playersBefore() {
  try {
    const saved = fs.existsSync(save) ? JSON.parse(fs.readFileSync(save, 'utf8')) : {};
    const isNeighbour = (id) => Object.keys(saved[id].account ?? {}).length === 1; // of whom there is an id alone
    return Object.keys(saved).filter((id) => !isNeighbour(id));
  } catch {
    return {}; // the game server says what is wrong with it, and doesn't start
  }
}
function writeBare(known) {
  if (!save) return;
  try {
    writeKept(bareFile, known);
  } catch (e) {
    console.error(`error: who may come with a bare token can't be written: ${e.message}`);
  }
}

function mayComeBare(id) {
  if (!bare.has(id)) return false;
  if (Date.now() < new Date(until)) return true;
  if (!late.has(id)) console.error(`warning: ${id} comes too late with a bare token: see "until" in ${bareFile}`);
  late.add(id);
  return false;
}
function hasSealNow(id) {
  if (bare.delete(id)) writeBare({ until, ids: [...bare] });
}

// ---------------------------------------------------------------- deleted accounts

// A guest whom the save doesn't know begins anew under the same id: it may be an older one that the owner looks in on,
// and their island waits in today's. Whoever has deleted their account stays away, whatever their devices still hold.
const goneFile = `${save}.gone`;
const gone = new Set(save && fs.existsSync(goneFile) ? fs.readFileSync(goneFile, 'utf8').split('\n') : []);
function leaveForGood(id) {
  gone.add(id);
  if (save) fs.appendFileSync(goneFile, `${id}\n`, { mode: 0o600 });
}
const left = new Set(); // the last ones who never came into the game: anybody can make up guests, and delete them
function leave(id) {
  left.add(id);
  if (left.size > 10000) left.delete(left.values().next().value);
}
const hasLeft = (id) => gone.has(id) || left.has(id);

module.exports = { save, mayComeBare, hasSealNow, hasLeft, leave, leaveForGood };
