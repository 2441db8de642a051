import type { DriveChannel } from './driveChannel.ts';
import { DriveFolder } from './driveFolder.ts';
import { mountFolder } from './mountFolder.ts';
import { RemoteTree } from './remoteTree.ts';

interface ServedFolder {
  connect(onChanged: () => void): DriveChannel;
  hello: object;
  folder: string;
  /** Where files are exchanged with the program. */
  staging: string;
  ended: Promise<unknown>;
}

/** Milliseconds between two tries to bring to S3 what could not go there. */
const retryInterval = 2000;

/** Shows a drive as a folder for as long as the program is there. */
export async function serveFolder({ connect, hello, folder, staging, ended }: ServedFolder): Promise<void> {
  let tree: RemoteTree | undefined;
  const channel = connect(() => void tree?.catchUp());
  await channel.ask('hello', hello);
  const { anchor } = await channel.ask<{ anchor: string }>('drive.subscribe');
  tree = new RemoteTree(channel, anchor);
  const drive = new DriveFolder(channel, tree, staging);
  const unmount = await mountFolder(folder, drive);
  const retries = setInterval(() => void drive.sendUnsent(), retryInterval);
  await ended;
  clearInterval(retries);
  await unmount();
}
