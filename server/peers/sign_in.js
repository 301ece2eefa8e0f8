#!/usr/bin/env node
// A local stand-in for the sign-in service. Development and tests only: loopback, everything in memory.
//   node sign_in.js [--port 9099]
// It is the emulator without the tool around it, and with the calls alone that our sign-in needs. Getting ready for all
// others, and for each one's optional parameters, would cost several seconds at every start.
'use strict';
const http = require('http');
const { createApp } = require('firebase-tools/lib/emulator/auth/server');
const { paths } = require('firebase-tools/lib/emulator/auth/apiSpec').default;
const arg = (name, other) => { const i = process.argv.indexOf('--' + name); return i < 0 ? other : process.argv[i + 1]; };
const needed = /\/accounts:(batchCreate|createAuthUri|delete|lookup|signInWith(CustomToken|Idp|Password)|signUp|update)$|^\/v1\/token$/;

for (const path of Object.keys(paths)) {
  if (needed.test(path) && !path.includes('/tenants/')) delete paths[path].parameters;
  else delete paths[path];
}
createApp('demo-mino').then((app) => {
  const serve = (req, res) => (req.headers.origin ? res.writeHead(403).end() : app(req, res)); // no web page steers it
  http.createServer(serve).listen(+arg('port', 9099), '127.0.0.1', function () { console.log(`listening on 127.0.0.1:${this.address().port}`); });
});
