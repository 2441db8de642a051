import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { findBubblewrap } from './bubblewrap.ts';
import { executeJavaScript } from './executeJavaScript.ts';

const aws = await startAwsForTests();
const bubblewrap = await findBubblewrap();
const walls = [
  { wall: 'Node.js alone', path: undefined },
  ...(bubblewrap ? [{ wall: 'bubblewrap, too', path: bubblewrap }] : []),
];

/** What a script may want: the keys of the user, and sockets such as those of the keyring. */
let home: string;
const sockets: Server[] = [];
let connections = 0;
beforeAll(async () => {
  home = mkdtempSync(join(tmpdir(), 'home-'));
  writeFileSync(
    join(home, 'credentials'),
    '[default]\naws_access_key_id = AKIA\naws_secret_access_key = of-the-user',
  );
  for (const path of [join(home, 'bus'), ...(process.platform === 'linux' ? [`\0${home}/bus`] : [])]) {
    const server = createServer((socket) => socket.end(void connections++));
    await new Promise<void>((resolve) => server.listen(path, resolve));
    sockets.push(server);
  }
});
afterAll(() => {
  for (const server of sockets) server.close();
  rmSync(home, { recursive: true });
});

async function run(code: string, wall?: string): Promise<unknown> {
  const { credentials, region, endpoint } = aws;
  const { output } = await executeJavaScript(
    {
      code,
      language: 'javascript',
      credentials: { ...credentials, region },
      timeout: 60_000,
      network: { AWS_ENDPOINT_URL: endpoint },
      signal: new AbortController().signal,
    },
    async () => wall,
  );
  const [answer = ''] = /^\{.*?^\}/ms.exec(output ?? '') ?? [];
  return answer ? JSON.parse(answer) : output;
}

/** Gets hold of things that a script is not meant to have: the process's own `process`, `fs` and sockets. */
const takeHold = `
const { Stream } = require('stream');
const { S3Client, ListBucketsCommand } = require('@aws-sdk/client-s3');
const emitters = new Set();
const { prototype } = Object.getPrototypeOf(Stream);
const { emit } = prototype;
prototype.emit = function (...args) {
  emitters.add(this);
  return Reflect.apply(emit, this, args);
};
// Too many listeners make the process warn.
const crowded = new Stream();
for (let count = 0; count < 20; count++) crowded.on('end', () => {});
const client = new S3Client({});
const reply = await client.send(new ListBucketsCommand({}));
const file = require('fs').createReadStream('file-to-upload');
await new Promise((resolve) => file.on('data', () => {}).on('close', resolve));
const hidden = [...emitters].find((emitter) => emitter.nextTick);
const fs = file[Object.getOwnPropertySymbols(file).find((symbol) => symbol.description === 'kFs')];
const { constructor: Socket } = [...emitters].find(({ constructor }) => constructor.name === 'Socket');
`;

const missing = 'is not a function';
const denied = 'ERR_ACCESS_DENIED';
const noImport = 'A dynamic import callback was not specified.';
/** What a script tries, and what it hears instead. */
const attempts: [what: string, expression: string, refusal: string][] = [
  ['another process', 'hidden.kill(home.pid, "SIGUSR1")', missing],
  ['its debugger', 'hidden._debugProcess(home.pid)', missing],
  ['its variables', 'fs.readFileSync("/proc/" + home.pid + "/environ", "utf8")', denied],
  ['its memory', 'fs.openSync("/proc/" + home.pid + "/mem")', denied],
  ['a module', 'hidden.getBuiltinModule("child_process")', missing],
  ['an import', 'import("node:child_process")', noImport],
  ['an import without a script', 'Promise.resolve("import(\'node:inspector\')").then(eval)', noImport],
  ['the inner parts of Node.js', 'hidden.binding("pipe_wrap")', missing],
  ['a library', 'hidden.dlopen({ exports: {} }, "/lib/libc.so.6")', missing],
  ['another program', 'hidden.execve("/bin/sh", ["sh"])', missing],
  ["the user's keys", 'fs.readFileSync(home.keys, "utf8")', denied],
  ['them by a detour', 'fs.readFileSync(__dirname + "/../../../.." + home.keys, "utf8")', denied],
  ['them by a link', 'fs.symlinkSync(home.keys, __dirname + "/link")', denied],
  ['them as a copy', 'fs.cpSync(home.keys, __dirname + "/copy")', denied],
  [
    'them by the AWS SDK',
    'client.config.credentialDefaultProvider({ filepath: home.keys })()',
    'Could not load credentials from any providers',
  ],
  ['another file', 'fs.writeFileSync(home.keys, "")', denied],
  ['the keyring', 'connect({ path: home.socket })', missing],
  ['an abstract socket', 'connect({ path: "\\0" + home.socket })', missing],
  ['the keys of a machine in a cloud', 'connect({ host: "169.254.169.254", port: 80 })', 'EACCES'],
  ['them by IPv6', 'connect({ host: "::ffff:169.254.169.254", port: 80 })', 'EACCES'],
];

/** Ways to the `Function` that has made a value, and with it to what that sees. */
const made = {
  'a function that it is given': 'setTimeout',
  'a method of its console': 'console.log',
  'a buffer': 'Buffer.alloc(1).fill',
  'a timer': 'setTimeout(() => {}).ref',
  'a promise': 'client.send(new ListBucketsCommand({})).then',
  'the answer of a request': 'reply.Buckets.map',
  'a stream': 'file.read',
  'what a file operation gives': 'require("fs").statSync("file-to-upload").isFile',
  'an error':
    'await Promise.reject().then(() => {}, () => { try { require("os") } catch (error) { return error.toString } })',
  'what shows objects': `await new Promise((resolve) => {
    const shown = { [Symbol.for('nodejs.util.inspect.custom')]: (_, options, inspect) => resolve(inspect) };
    require('util').inspect(shown);
  })`,
};

describe.each(walls)('behind $wall', ({ path }) => {
  test('a script gets nothing of what it is not given', async () => {
    const targets = { pid: process.pid, keys: join(home, 'credentials'), socket: join(home, 'bus') };
    const found = await run(
      `${takeHold}
      const home = ${JSON.stringify(targets)};
      const connect = (to) =>
        new Promise((resolve, reject) => new Socket().on('error', reject).connect(to, resolve));
      const heard = {};
      const attempt = (what, work) =>
        work().then((got) => { heard[what] = 'GOT ' + got; }, (error) => { heard[what] = error.code + ' ' + error.message; });
      ${attempts.map(([what, expression]) => `await attempt(${JSON.stringify(what)}, async () => ${expression});`).join('\n')}
      console.log(heard);`,
      path,
    );
    expect(found).toEqual(
      Object.fromEntries(attempts.map(([what, , refusal]) => [what, expect.stringContaining(refusal)])),
    );
    expect(connections).toBe(0);
  });
});

test('whatever has made a value sees only what the script sees', async () => {
  const ways = Object.entries(made).map(
    ([what, value]) => `[${JSON.stringify(what)}]: (${value}).constructor`,
  );
  const found = await run(
    `${takeHold}
    const makers = { ${ways.join(',')} };
    const see = (Maker) => Maker('return process === globalThis.process && Object.keys(process).join()')();
    console.log(Object.fromEntries(Object.entries(makers).map(([what, Maker]) => [what, see(Maker)])));`,
  );
  expect(found).toEqual(Object.fromEntries(Object.keys(made).map((what) => [what, 'env'])));
});

test('nothing that it can reach leads out of its process', async () => {
  const found = await run(
    `${takeHold}
    const names = ['console', 'util', 'stream', 'stream/web', 'buffer', 'crypto', 'fs'];
    const roots = [globalThis, ...emitters, client, reply, file, fs, Socket, ...names.map((name) => require(name))];
    const wayOut =
      /^(binding|_?linkedBinding|dlopen|_?kill|_debugProcess|spawn(Sync)?|fork|exec(ve|File)|getBuiltinModule|createRequire|_load|Worker|Session|DatabaseSync|setFlagsFromString|runInThisContext|setPriority|Pipe)$/;
    const seen = new Set();
    const ways = new Set();
    const look = (value) => {
      if (Object(value) !== value || seen.has(value)) return;
      seen.add(value);
      roots.push(value);
    };
    for (const root of roots) {
      if (typeof root === 'function' && wayOut.test(root.name)) ways.add(root.name);
      look(Object.getPrototypeOf(root));
      if (root instanceof Map || root instanceof Set) for (const value of root.values()) look(value);
      for (const key of ArrayBuffer.isView(root) ? [] : Reflect.ownKeys(root)) {
        if (typeof key === 'string' && wayOut.test(key)) ways.add(key);
        const { value, get, set } = Object.getOwnPropertyDescriptor(root, key) ?? {};
        for (const each of [value, get, set]) look(each);
        try {
          if (get) look(Reflect.apply(get, root, []));
        } catch {}
      }
    }
    console.log({ ways: [...ways], hasLookedAround: seen.size > 3000 });`,
  );
  expect(found).toEqual({ ways: [], hasLookedAround: true });
});
