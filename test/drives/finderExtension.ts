/** Stands in for the extension that shows a drive in Finder. It meets the program at the socket in the folder that both share. */
import { readFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { DriveChannel } from './driveChannel.ts';
import { serveFolder } from './serveFolder.ts';

const [container = '', driveId = '', folder = ''] = process.argv.slice(2);
const socket = connect(join(container, 's'));
await serveFolder({
  connect: (onChanged) => new DriveChannel(socket, socket, onChanged),
  hello: { client: 'fileprovider', driveId, token: readFileSync(join(container, 't'), 'utf8'), protocol: 1 },
  folder,
  staging: join(container, 'Staging', driveId),
  ended: new Promise((resolve) => {
    socket.on('close', resolve);
    process.stdin.on('end', resolve).resume();
  }),
});
process.exit();
