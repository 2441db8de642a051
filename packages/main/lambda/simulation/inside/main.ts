/*
 * Runs as a process of its own that gets the folder and the time limit as arguments, reads its
 * input from that folder and leaves the outcome in the journal there. Console, modules,
 * environment and "/tmp" must be replaced before call loads the handler, whose top-level code may
 * already use them. Result, error and timer all lead to end, and the first to arrive ends the
 * process.
 */
import { readFileSync, writeSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { projectFiles } from '../journalRecord.ts';
import { Journal, toText } from './journal.ts';
import { replaceModules } from './modules.ts';
import { giveTemporaryFolder } from './ownTemporaryFolder.ts';

// Calls one handler once, as Lambda would, and ends.

const [folder = '', timeLimit] = process.argv.slice(2);
const pathOf = (name: string) => join(folder, name);
const read = (name: string) => JSON.parse(readFileSync(pathOf(name), 'utf8'));
const { exit } = process;

// From now on the time counts.
writeSync(1, '\n');
const start = performance.now();
const journal = new Journal(pathOf(projectFiles.journal));
const since = () => Math.round(performance.now() - start);

for (const name of ['log', 'info', 'warn', 'error', 'debug'] as const)
  console[name] = (...values) => journal.log(values.map(toText).join(' '));
// Catches what is thrown outside the handler's promise, such as in a timer's callback.
process.on('uncaughtException', fail);
const payload = read(projectFiles.payload);
replaceModules(journal, read(projectFiles.fixtures));
Object.assign(process.env, read(projectFiles.environment));
giveTemporaryFolder(folder);

setTimeout(() => {
  const error = `Simulation exceeded ${timeLimit} ms.`;
  end({ success: false, error, timedOut: true, durationMs: since() });
}, Number(timeLimit));
// If end throws because the result has no JSON form or is too long, the catch reports that as the
// failure.
call()
  .then((result) => end({ success: true, result, durationMs: since() }))
  .catch(fail);

async function call(): Promise<unknown> {
  // runner.cjs only serves as the base for the relative path and need not exist.
  const module = createRequire(pathOf('runner.cjs'))('./handler.cjs');
  const handler = module.handler ?? module.lambda_handler;
  if (typeof handler !== 'function') throw new Error('Handler export was not found.');
  return await handler(payload, {
    awsRequestId: 'mirelo-simulation',
    functionName: 'local-simulation',
    functionVersion: '$LATEST',
    memoryLimitInMB: '256',
    getRemainingTimeInMillis: () => 30_000,
  });
}

function fail(error: unknown): void {
  // Handlers can throw anything: null gives the error "null", and the text "no" gives "no".
  const { message, stack } = (error ?? {}) as Partial<Error>;
  end({
    success: false,
    error: message || String(error),
    ...(stack && { stack }),
    timedOut: false,
    durationMs: since(),
  });
}

function end(outcome: Parameters<Journal['end']>[0]): void {
  journal.end(outcome);
  // The journal is written synchronously, so the outcome is on disk by now. The code is 0 for
  // failures, too; only the journal tells them apart.
  exit(0);
}
