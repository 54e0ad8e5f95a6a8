// Preloaded into the Windows till when it runs under Wine.
const childProcess = require('node:child_process');
const { EventEmitter } = require('node:events');
const { syncBuiltinESMExports } = require('node:module');
const net = require('node:net');
const { PassThrough } = require('node:stream');

// Wine doesn't implement the keep-alive socket options, and every connection would fail on them.
net.Socket.prototype.setKeepAlive = function () {
  return this;
};

// Wine has no Edge. The test starts Chromium on Linux and relays its debugging pipe over a socket.
const { spawn } = childProcess;
childProcess.spawn = (program, args, options) => {
  if (program !== process.env.PELLUVO_BROWSER) return spawn(program, args, options);
  const socket = net.connect(Number(process.env.BROWSER_RELAY_PORT), '127.0.0.1').setNoDelay();
  socket.write(`${JSON.stringify(args)}\n`);
  const browser = Object.assign(new EventEmitter(), {
    stdio: [null, null, new PassThrough(), socket, socket],
    kill: () => socket.destroy(),
  });
  socket.on('close', () => browser.emit('exit', 0));
  return browser;
};
syncBuiltinESMExports();
