import { join } from 'node:path';
import { resourcesFolder } from '../../resourcesFolder.ts';
import { CloudFilesBridge, type CloudFilesOptions } from './cloudFilesBridge.ts';
import type { DriveBridge } from './driveBridge.ts';
import { FileProviderBridge, type FileProviderOptions } from './fileProviderBridge.ts';
import { loadFileProviderModule } from './fileProviderModule.ts';
import { findWindowsFault } from './windowsFault.ts';

interface BridgeOptions
  extends Pick<FileProviderOptions, 'server' | 'launchToken' | 'system'>,
    Pick<CloudFilesOptions, 'server'> {
  packaged: boolean;
}

/** Finder's drives also name the folder by which they exchange files. */
type SystemBridge = DriveBridge & Partial<Pick<FileProviderBridge, 'stagingDir'>>;

/**
 * What shows drives on this system, if anything does. A program that speaks the protocol of Explorer's helper can stand in for it
 * anywhere: `CORVANE_DRIVE_HELPER` names it.
 */
export function createBridge({ packaged, ...options }: BridgeOptions): SystemBridge | undefined {
  const nativeFolder = join(resourcesFolder, '..', 'native');
  const find = (name: string, ...built: string[]) =>
    packaged ? join(resourcesFolder, 'native-drive', name) : join(nativeFolder, ...built, name);
  const standIn = process.env.CORVANE_DRIVE_HELPER;
  if (process.platform === 'darwin' && !standIn) {
    const path = find('fileprovider.node', 'macos', 'build');
    return new FileProviderBridge({ ...options, loadModule: () => loadFileProviderModule(path) });
  }
  if (process.platform !== 'win32' && !standIn) return undefined;
  const helperPath = standIn ?? find('corvane-drive.exe', 'windows', 'corvane-drive', 'target', 'release');
  const findSystemFault = () => (standIn ? undefined : findWindowsFault());
  return new CloudFilesBridge({ ...options, helperPath, findSystemFault });
}
