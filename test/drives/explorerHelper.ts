/**
 * Stands in for the helper that shows a drive in Explorer, with the same command line: "serve" shows the drive as a folder until
 * its input ends, and "unregister" removes what that has left.
 */
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { DriveChannel } from './driveChannel.ts';
import { unmount } from './mountFolder.ts';
import { serveFolder } from './serveFolder.ts';
import { UnsentFiles } from './unsentFiles.ts';

const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    'drive-id': { type: 'string', default: '' },
    root: { type: 'string', default: '' },
    name: { type: 'string' },
    icon: { type: 'string' },
    'read-only': { type: 'boolean' },
    force: { type: 'boolean' },
  },
});
const { root, 'drive-id': driveId } = values;
const staging = join(process.env.LOCALAPPDATA ?? '', 'Corvane', 'native-drive', driveId, 'staging');

if (positionals[0] === 'unregister') {
  const unsynced = new UnsentFiles(staging).list().map(({ path }) => path);
  if (unsynced.length > 0 && !values.force) console.log(JSON.stringify({ unsynced }));
  else {
    await unmount(root);
    await rm(staging, { recursive: true, force: true });
    await rm(root, { recursive: true, force: true });
    console.log(JSON.stringify({ unregistered: true }));
  }
} else {
  // What is printed would be taken for requests.
  console.log = console.error;
  // A terminal sends them to all of its programs, but this one ends with its input.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => {});
  const token = process.env.CORVANE_DRIVE_TOKEN ?? '';
  await serveFolder({
    connect: (onChanged) => new DriveChannel(process.stdin, process.stdout, onChanged),
    hello: { client: 'cloudfiles', driveId, token, protocol: 1 },
    folder: root,
    staging,
    ended: new Promise((resolve) => process.stdin.on('end', resolve).on('close', resolve)),
  });
  process.exit();
}
