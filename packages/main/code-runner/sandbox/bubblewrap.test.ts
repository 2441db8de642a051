/*
 * Runs one Node.js program behind the bubblewrap wall and lets it report, as JSON, the result or
 * error code of each access it tries. The wall is looked for first, and where it is missing or
 * does not work the test is skipped.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startProgram } from '../programs/runningProgram.ts';
import { findBubblewrap, wrapped } from './bubblewrap.ts';

const bubblewrap = await findBubblewrap();

test.skipIf(!bubblewrap)('a program sees only what it is given, whatever it may do itself', async () => {
  const [seen, hidden] = ['seen-', 'hidden-'].map((name) => mkdtempSync(join(tmpdir(), name)));
  for (const folder of [seen!, hidden!]) writeFileSync(join(folder, 'file'), 'text');
  const attempt = (code: string) =>
    `((() => { try { return ${code} } catch (error) { return error.code } })())`;
  // The process ids stand in plain quotes, so their text survives the template, and replaceAll
  // then puts in the id of the test's own process, which runs outside the wall.
  const script = `
    const fs = require('node:fs');
    console.log(JSON.stringify([
      ${attempt(`fs.readFileSync('${seen}/file', 'utf8')`)},
      ${attempt(`fs.writeFileSync('${seen}/file', '')`)},
      ${attempt(`fs.readFileSync('${hidden}/file', 'utf8')`)},
      ${attempt('fs.readdirSync(process.env.HOME)')},
      ${attempt('process.kill(${process.pid}, 0)')},
      ${attempt("fs.readFileSync('/proc/${process.pid}/environ', 'utf8')")},
      ${attempt("require('node:child_process').execFileSync('/bin/sh')")},
    ]));`.replaceAll('${process.pid}', String(process.pid));
  const node = { program: process.execPath, args: ['--eval', script] };
  const { stdout, stderr } = await startProgram({
    ...wrapped(node, bubblewrap!, { readable: [seen!] }),
    env: { HOME: process.env.HOME },
    timeLimit: 60_000,
    outputLimit: 10_000,
  }).finished;
  // The readable folder is bound read-only, hence EROFS on writing. The hidden one does not exist
  // inside, hence ENOENT.
  expect(JSON.parse(stdout || stderr)).toEqual([
    'text',
    'EROFS',
    'ENOENT',
    'ENOENT',
    'ESRCH',
    'ENOENT',
    'ENOENT',
  ]);
  for (const folder of [seen!, hidden!]) rmSync(folder, { recursive: true });
});
