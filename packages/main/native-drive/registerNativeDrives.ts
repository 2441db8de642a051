/*
 * Builds the engine, the server for the system's components, the bridge and the manager, and
 * connects them to the app's requests and background work. The order matters: the server needs the
 * engine, the bridge needs the server, and the manager needs the engine and the bridge. The engine
 * in turn asks the bridge and the manager for folders, through functions that look them up when
 * called. Requests go to the manager, and their failures come back as coded answers.
 */
import { join } from 'node:path';
import { nativeDriveRequests } from '@corvane/bridge/native-drive/requests.ts';
import type { Shell } from '@corvane/shell';
import type { BackgroundWork, S3ClientManager } from '../connections/index.ts';
import { messageOf } from '../errors/messageOf.ts';
import { answerCoded } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { createBridge } from './bridges/createBridge.ts';
import { NativeDriveEngine } from './engine/driveEngine.ts';
import type { DriveServices } from './engine/driveServices.ts';
import type { DrivePlatform } from './items/names.ts';
import { NativeDriveManager } from './manager/driveManager.ts';
import { SavedDrives } from './manager/savedDrives.ts';
import { DriveRpcServer } from './rpc/driveRpcServer.ts';
import { newDriveToken } from './rpc/tokens.ts';

interface NativeDriveServices extends Pick<DriveServices, 'identity' | 'transfers' | 'workbench'> {
  shell: Pick<Shell, 'app' | 'packaged' | 'requests' | 'settings' | 'system' | 'userDataFolder'>;
  clients: DriveServices['clients'] & Pick<S3ClientManager, 'findRegionOf'>;
  work: DriveServices['work'] & Pick<BackgroundWork, 'register'>;
}

/** Explorer gives a rename or a deletion about a minute. */
const explorerLimits = { folderObjects: 250, renameBytes: 1024 ** 3 };
const otherwise = 'Something went wrong.';

/** Lets buckets stand in Finder and Explorer. */
export function registerNativeDrives(services: NativeDriveServices): void {
  const { shell, work } = services;
  const platform: DrivePlatform =
    process.platform === 'darwin' || process.platform === 'win32' ? process.platform : 'linux';
  // Made once here and given to both the server and the bridge, so that both work with the same
  // token.
  const launchToken = newDriveToken();
  const folderOf = (driveId: string) => join(shell.userDataFolder, 'native-drive', driveId);
  const staging = (driveId: string) => {
    // Where this Windows variable is unset or empty, staging lies inside the drive's state folder.
    const local = process.env.LOCALAPPDATA;
    return local
      ? join(local, 'Corvane', 'native-drive', driveId, 'staging')
      : join(folderOf(driveId), 'staging');
  };
  const engine: NativeDriveEngine = new NativeDriveEngine({
    ...services,
    platform,
    folders: {
      state: folderOf,
      // The bridge is declared further down, so this must not be called before createBridge has
      // returned; reading the constant earlier would throw. Without a bridge, or when it names no
      // folder, the path worked out above is used.
      staging: (driveId) => bridge?.stagingDir?.(driveId) ?? staging(driveId),
      uploadRoots(driveId) {
        // On Windows and Linux the drive's location counts as an upload root beside its staging
        // folder. On macOS, or while the manager gives no location, staging is the sole root.
        const location = platform === 'darwin' ? null : manager.location(driveId);
        const own = bridge?.stagingDir?.(driveId) ?? staging(driveId);
        return location ? [own, location] : [own];
      },
    },
    limits: platform === 'win32' ? explorerLimits : undefined,
  });
  const server = new DriveRpcServer({
    engine,
    getLaunchToken: () => launchToken,
    onHello: (driveId) => bridge?.noteHello(driveId),
  });
  const bridge = createBridge({ server, launchToken, system: shell.system, packaged: shell.packaged });
  const manager = new NativeDriveManager({
    ...services,
    platform,
    engine,
    bridge,
    saved: new SavedDrives(shell),
  });

  // For work that yields nothing: success becomes an empty object, and a rejection still passes
  // through answerCoded.
  const done = (work: Promise<void>) => answerCoded(otherwise, () => work.then(() => ({})));
  registerHandlers(
    shell.requests,
    nativeDriveRequests,
  )({
    nativeDriveStatus: () => answerCoded(otherwise, () => manager.status()),
    nativeDriveAdd: (input) =>
      answerCoded(otherwise, async () => ({ drive: await manager.add(input ?? {}) })),
    nativeDriveRemove: (input) => answerCoded(otherwise, () => manager.remove(input ?? {})),
    nativeDriveSetReadOnly: (input) =>
      answerCoded(otherwise, () => ({ drive: manager.setReadOnly(input ?? {}) })),
    nativeDriveReveal: (input) => done(manager.reveal(input ?? {})),
    nativeDriveRefresh: (input) => answerCoded(otherwise, () => manager.refresh(input ?? {})),
    nativeDriveOpenApprovalSettings: () => done(manager.openApprovalSettings()),
  });
  work.register({
    name: 'nativeDrives',
    onIdentityChanged: () => manager.onIdentityChanged(),
    suspend: () => manager.shutdown(),
  });
  shell.app.on('last-moment', () => engine.closeNow());
  // Not awaited, so registering returns while the drives still start, and a failed start is logged
  // instead of thrown.
  manager.start().catch((error) => console.error('[nativeDrive] start failed', messageOf(error)));
}
