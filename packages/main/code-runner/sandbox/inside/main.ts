import { readFileSync } from 'node:fs';
import { setDefaultCACertificates } from 'node:tls';
import { Script } from 'node:vm';
import { captureStreams, createConsole } from './capturingConsole.ts';
import { scriptGlobals, setGlobals } from './globals.ts';
import { exitCodes, type SandboxJob } from './job.ts';
import { lockProcess } from './lockProcess.ts';
import { modulesFor } from './modules.ts';
import { createSandboxRequire } from './sandboxRequire.ts';
import { createTimers } from './timers.ts';
import { watchAnswers } from './watchAnswers.ts';

/** Runs one script of the user in this process, which ends when all that the script has begun is done. */
const job = JSON.parse(readFileSync(0, 'utf8')) as SandboxJob;
const { reallyExit } = process as typeof process & { reallyExit(code: number): never };
const messageOf = (error: unknown) => String((error as Error | undefined)?.message || error);

if (job.certificates) setDefaultCACertificates([job.certificates]);
const console = createConsole();
const writeError = (error: unknown) => console.error('Runtime error:', messageOf(error));
// Those of timers, and of what the script has not waited for.
process.setUncaughtExceptionCaptureCallback(writeError);
captureStreams(console);
const timers = createTimers();
const letGoOfAnswers = watchAnswers();
const require = createSandboxRequire(modulesFor(job));
const globals = scriptGlobals(job, { console, require, ...timers.functions });
lockProcess();
setGlobals(globals);

const body = begin(compile());
const limit = setTimeout(reallyExit, job.timeout, exitCodes.waitedTooLong);
body.catch(writeError).then(() => {
  timers.cancelAll();
  // What the script has not waited for, such as a request, is still done.
  limit.unref();
  letGoOfAnswers();
});

function compile(): Script {
  try {
    return new Script(`(async () => {\n${job.code}\n})()`, { filename: 'sandbox.js', lineOffset: -1 });
  } catch (error) {
    console.error(messageOf(error));
    return reallyExit(exitCodes.invalid);
  }
}

/** Settles when the script has come to its end. */
function begin(script: Script): Promise<void> {
  try {
    return script.runInThisContext({ timeout: job.timeout });
  } catch {
    return reallyExit(exitCodes.busyTooLong);
  }
}
