/** Runs a function of the local AWS as Lambda's Node.js does: each line of the input is an event. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { pathToFileURL } from 'node:url';
import { format } from 'node:util';

const [mark] = process.argv.slice(2);
const { _HANDLER = '', LAMBDA_TASK_ROOT = '' } = process.env;
/**
 * The console functions below read this at each call. It is empty while the handler's module
 * loads.
 */
let requestId = '';

/** The answers go out the same way as the log, so that each comes behind all that was printed for it. */
const answer = (reply) => process.stdout.write(`\n${mark}${JSON.stringify(reply)}\n`);

// Replaced before the handler is loaded, so that what its module prints on import has this form
// too. Line breaks inside a message become `\r`, which keeps each call on one line of output.
for (const level of ['log', 'info', 'warn', 'error', 'debug'])
  console[level] = (...parts) => {
    const head = [new Date().toISOString(), requestId, level === 'log' ? 'INFO' : level.toUpperCase()];
    process.stdout.write(`${[...head, format(...parts).replaceAll('\n', '\r')].join('\t')}\n`);
  };

async function loadHandler() {
  // The member starts at the first dot after the last slash: `src/app.api.get` gives the file
  // `src/app` and the member `api.get`.
  const [, name, member] = /^(.*?)\.([^/]*)$/.exec(_HANDLER) ?? [];
  const file = ['.js', '.mjs', '.cjs']
    .map((end) => join(LAMBDA_TASK_ROOT, name + end))
    .find((path) => existsSync(path));
  if (!file) throw fault('Runtime.ImportModuleError', `Error: Cannot find module '${name}'`);
  const module = await import(pathToFileURL(file).href);
  // Named exports win over properties of the default export, which is where `module.exports` of a
  // CommonJS file arrives.
  const found = member.split('.').reduce((parent, part) => parent?.[part], { ...module.default, ...module });
  if (typeof found === 'function') return found;
  throw fault('Runtime.HandlerNotFound', `${_HANDLER} is undefined or not exported`);
}

const fault = (name, message) => Object.assign(new Error(message), { name });

/**
 * A failed load becomes a handler that rejects, so each event is answered with that error instead
 * of the process ending here.
 */
const handler = await loadHandler().catch((error) => () => Promise.reject(error));
answer({});
for await (const line of createInterface({ input: process.stdin })) {
  const { event, context, deadline } = JSON.parse(line);
  requestId = context.awsRequestId;
  // JSON cannot carry a function, so it is added here from the deadline.
  context.getRemainingTimeInMillis = () => deadline - Date.now();
  try {
    // `JSON.stringify` would drop an `undefined` result, so it goes out as null.
    answer({ result: (await handler(event, context)) ?? null });
  } catch (error) {
    // Anything can be thrown: `throw 'boom'` yields the type Error, the message boom and an empty
    // trace.
    const { name = 'Error', message = String(error), stack = '' } = error ?? {};
    console.error('Invoke Error', error);
    answer({ error: { errorType: name, errorMessage: message, trace: stack.split('\n') } });
  }
}
// Timers or connections that a handler left open would otherwise keep the process alive after the
// input ends.
process.exit();
