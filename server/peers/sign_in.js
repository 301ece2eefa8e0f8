#!/usr/bin/env node
// A local stand-in for the sign-in service. Development and tests only: loopback, everything in memory.
//   node sign_in.js [--port 9099] [--players players.json]
// --players: the game server's save. While there is one, nobody is answered until that server has named its players:
// a device that hears that its guest is unknown forgets them, and their island is lost.
// It is the emulator without the tool around it, and with the calls alone that our sign-in needs. Getting ready for all
// others, for each one's optional parameters, and for each before it is called, would cost several seconds at every start.
'use strict';
const fs = require('fs'), http = require('http'), { scryptSync } = require('crypto');
const api = require('exegesis-express'), { middleware } = api;
api.middleware = (spec, options) => middleware(spec, { ...options, lazyCompileValidationSchemas: true });
const { createApp } = require('firebase-tools/lib/emulator/auth/server');
const { paths } = require('firebase-tools/lib/emulator/auth/apiSpec').default;
const arg = (name, other) => { const i = process.argv.indexOf('--' + name); return i < 0 ? other : process.argv[i + 1]; };
const needed = /\/accounts:(batchCreate|createAuthUri|delete|lookup|signInWith(CustomToken|Idp|Password)|signUp|update)$|^\/v1\/token$/;

for (const path of Object.keys(paths)) {
  if (needed.test(path) && !path.includes('/tenants/')) delete paths[path].parameters;
  else delete paths[path];
}
// The emulator keeps passwords as they come, and the game server saves its accounts: nobody's typed one gets there.
function hidePassword(body) {
  try {
    const asked = JSON.parse(body);
    if (!asked.email || !(asked.password && asked.password.length >= 6)) return body; // too short: the emulator says so
    return Buffer.from(JSON.stringify({ ...asked, password: scryptSync(asked.password, asked.email, 32).toString('base64') }));
  } catch { return body; }
}
function withBody(req, body) {
  const copy = new http.IncomingMessage(req.socket);
  const headers = { ...req.headers, 'content-length': String(body.length) };
  delete headers['transfer-encoding'];
  Object.assign(copy, { method: req.method, url: req.url, headers, httpVersion: req.httpVersion, complete: true });
  copy.push(body);
  copy.push(null);
  return copy;
}

let knowsPlayers = !fs.existsSync(arg('players', ''));
const early = []; // what was asked before
function answerEarly() {
  knowsPlayers = true;
  for (const answer of early.splice(0)) answer();
}

createApp('demo-mino').then((app) => {
  const serve = (req, res) => {
    if (req.headers.origin) return res.writeHead(403).end(); // no web page steers it
    if (/accounts:batchCreate/.test(req.url)) res.on('finish', answerEarly);
    else if (!knowsPlayers) return early.push(() => serve(req, res));
    if (!/accounts:sign/.test(req.url)) return app(req, res);
    const parts = [];
    req.on('data', (part) => parts.push(part)).on('end', () => app(withBody(req, hidePassword(Buffer.concat(parts))), res));
  };
  http.createServer(serve).listen(+arg('port', 9099), '127.0.0.1', function () { console.log(`listening on 127.0.0.1:${this.address().port}`); });
});
