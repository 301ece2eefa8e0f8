// Who watches a place: each hears what is there, then whatever changes.
'use strict';
const { select } = require('./query');
const { at, shown } = require('./values');

const mostBehind = 256 * 1024; // of what is new, in bytes: whoever doesn't read it would fill the memory
const longestTimer = 2 ** 31 - 1; // ms
const most = { ofPlayer: 400, ofOthers: 1000 }; // streams; a client opens 13, and 4 for each person around
const mostSorted = { ofPlayer: 20, ofOthers: 100 }; // of them, those with a query; a client opens 5
const streams = new Set();

function open(res, { database, path, query, auth }, value) {
  const player = auth?.plays ? auth.uid : ''; // all others are one: anybody can make up guests without end
  const theirs = [...streams].filter((stream) => stream.player === player);
  const sorted = theirs.filter((stream) => stream.query);
  const limit = player ? 'ofPlayer' : 'ofOthers';
  if (query && sorted.length >= mostSorted[limit]) cut(sorted[0]);
  else if (theirs.length >= most[limit]) cut(theirs[0]);
  const stream = { res, player, database, path, query, first: 0 };
  streams.add(stream);
  res.on('close', () => {
    streams.delete(stream);
    clearTimeout(stream.timer);
  });
  if (auth && auth.until) stream.timer = setTimeout(revoke, Math.min(auth.until - Date.now(), longestTimer), stream);
  res.writeHead(200, { 'Content-Type': 'text/event-stream; charset=utf-8', 'Cache-Control': 'no-cache' });
  emit(stream, 'put', { path: '/', data: shown(value) });
  stream.first = res.writableLength; // however much is there, everybody may hear it once
}

function emit(stream, event, data) {
  if (stream.res.writableLength > stream.first + mostBehind) cut(stream);
  if (!stream.res.destroyed) stream.res.write(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`);
}
function revoke(stream) {
  streams.delete(stream);
  clearTimeout(stream.timer);
  emit(stream, 'auth_revoked', 'credential is no longer valid');
  stream.res.end();
}
function cut(stream) {
  streams.delete(stream);
  stream.res.destroy();
}

// `written`: where, and what there: {path, change, isPatch}, the change a list of [path below, value].
function tellAll(database, old, now, written) {
  for (const stream of streams) {
    if (stream.database !== database) continue;
    try {
      tell(stream, at(old, stream.path), at(now, stream.path), written);
    } catch (e) {
      console.error(e); // it is written, and the others hear of it
      cut(stream);
    }
  }
}
function tell(stream, before, after, { path, change, isPatch }) {
  if (before === after) return;
  if (stream.query) {
    tellChildren(stream, select(before, stream.query) || {}, select(after, stream.query) || {});
    return;
  }
  if (!stream.path.every((key, i) => path[i] === key)) {
    emit(stream, 'put', { path: '/', data: shown(after) });
    return;
  }
  const where = '/' + path.slice(stream.path.length).join('/');
  if (isPatch) {
    const data = Object.fromEntries(change.map(([below, value]) => [below.join('/'), shown(value)]));
    emit(stream, 'patch', { path: where, data });
  } else {
    emit(stream, 'put', { path: where, data: shown(change[0][1]) });
  }
}
// A query reports whole children that came, changed or left.
function tellChildren(stream, before, after) {
  for (const key of new Set([...Object.keys(before), ...Object.keys(after)])) {
    if (before[key] !== after[key]) emit(stream, 'put', { path: '/' + key, data: shown(after[key] ?? null) });
  }
}

function keepAlive() {
  for (const stream of streams) emit(stream, 'keep-alive', null);
}
setInterval(keepAlive, 30000).unref();

module.exports = {
  open,
  tellAll,
  count: () => streams.size,
  cutAll: () => [...streams].forEach(cut),
  revokeAll: () => [...streams].forEach(revoke),
};
