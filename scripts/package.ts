import { readFileSync, statSync } from 'node:fs';
import { join, relative } from 'node:path';
import { parseArgs } from 'node:util';
import { buildIfNeeded } from './lib/builds.ts';
import { root } from './lib/project.ts';
import { makeCopy, packCopy, subscribeCopy } from './lib/release.ts';

/**
 * Packs the program into an archive in dist/ that installs it without npm and network. With `--releases=ADDRESS --key=FILE`
 * the copies update themselves from a repository there, by releases that are signed with this private key.
 */
const { releases, key } = parseArgs({
  options: { releases: { type: 'string' }, key: { type: 'string' } },
}).values;
try {
  if (process.platform !== 'linux') throw new Error('Installed copies can only be made on Linux so far.');
  if (!releases !== !key) throw new Error('Updates need both, --releases=ADDRESS and --key=FILE.');
  buildIfNeeded();
  const target = join(root, 'dist');
  const copy = join(target, 'corvane');
  const privateKey = key && readFileSync(key, 'utf8');
  makeCopy(copy);
  if (releases && privateKey) subscribeCopy(copy, { address: releases, privateKey });
  for (const file of packCopy(copy, target, privateKey))
    console.log(`${relative(root, file)} (${Math.ceil(statSync(file).size / 1e6)} MB)`);
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
