// What the databases hold, and what of it outlives the process: with --keep, whatever players and operators have
// written, until something above it is deleted. The game server writes its own anew after each start.
'use strict';
const fs = require('fs');
const { readKept, writeKept } = require('../kept');
const { arg } = require('../peer');
const { at, bare, changed, clean, isTree, put, split } = require('./values');

const file = arg('keep');
const seed = readFile(arg('seed'));
const before = file ? readKept(file, 'what operators and players wrote', parse) : null;
const written = new Map(Object.entries(before ?? {})); // by database and path
const entriesBelow = new Map(); // how many in `written`, by the place above them
const databases = new Map();
for (const place of written.keys()) countBelow(place, 1);
fill();

function parse(text) {
  return JSON.parse(text, (_, value) => (isTree(value) && !Array.isArray(value) ? bare(value) : value));
}
function readFile(name) {
  return name ? parse(fs.readFileSync(name, 'utf8')) : bare();
}

function fill() {
  for (const [database, content] of Object.entries(seed)) databases.set(database, clean(content));
  const copies = new WeakSet();
  for (const [place, value] of written) {
    const [database, ...path] = place.split('/');
    databases.set(database, put(contentOf(database), path, value, copies));
  }
}

function contentOf(database) {
  return databases.get(database) ?? null;
}

// `change`: a list of [path below, value].
function write(database, path, change) {
  databases.set(database, changed(contentOf(database), path, change));
}

// `places`: a list of [path, value]. What the game server writes is worth a line only where it deletes something.
function keep(database, places, isServers) {
  if (!file) return;
  const copies = new WeakSet();
  let isNew = false;
  for (const [path, value] of places) {
    if (remember(database, path, value, isServers, copies)) isNew = true;
  }
  if (isNew) save();
}

// Before the answer; but the more is kept the longer it takes, and others want to be heard in between.
let pause = null;
let isLate = false;
function save() {
  isLate = Boolean(pause);
  if (isLate) return;
  const begun = performance.now();
  try {
    writeKept(file, Object.fromEntries(written));
  } finally {
    const took = performance.now() - begun;
    pause = setTimeout(goOn, 20 * took);
  }
}
function goOn() {
  pause = null;
  if (isLate) save();
}
process.on('SIGTERM', () => {
  try {
    goOn();
  } finally {
    process.exit(); // however full the disk is
  }
});

// One entry a place: what lies below another one is written into that. A deletion counts where the seed has something.
// false: the file has it so already.
function remember(database, path, value, isServers, copies) {
  const place = [database, ...path].join('/');
  const above = placesAbove(place).find((other) => written.has(other));
  const below = entriesBelow.has(place) ? [...written.keys()].filter((other) => other.startsWith(`${place}/`)) : [];
  const isKnown = above !== undefined || below.length > 0 || written.has(place);
  if (isServers && (value !== null || !isKnown)) return false;
  for (const other of [place, ...below]) forget(other);
  if (above !== undefined) {
    written.set(above, put(written.get(above), split(place.slice(above.length)), value, copies));
  } else if (value !== null || (!isServers && at(seed[database] ?? null, path) !== null)) {
    written.set(place, value);
    countBelow(place, 1);
  }
  return true;
}
function forget(place) {
  if (written.delete(place)) countBelow(place, -1);
}
function placesAbove(place) {
  const names = place.split('/');
  return names.slice(1).map((_, i) => names.slice(0, i + 1).join('/'));
}
function countBelow(place, change) {
  for (const above of placesAbove(place)) {
    const count = (entriesBelow.get(above) ?? 0) + change;
    if (count) entriesBelow.set(above, count);
    else entriesBelow.delete(above);
  }
}

module.exports = { contentOf, keep, readFile, write };
