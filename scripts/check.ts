import { codeChecks, runChecks, unitTests } from './lib/checks.ts';

/** Checks the code as it stands, quickly enough to do so after every edit. */
const wrong = await runChecks([...codeChecks, unitTests]);
const seconds = (performance.now() / 1000).toFixed(1);
console.log(wrong.length ? `\nNot in order: ${wrong.join(', ')}.` : `Everything is in order (${seconds} s).`);
process.exitCode = wrong.length ? 1 : 0;
