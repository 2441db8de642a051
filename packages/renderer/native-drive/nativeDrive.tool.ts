/*
 * Offers the drives dialog as a tool on folders where the browser reports macOS or Windows, and
 * sends the folder with the connection's region in the window event that NativeDrivesHost listens
 * for.
 */
import { PanelsTopLeft } from 'lucide-react';
import { useConnectionKey } from '../connections/index.ts';
import { sendWindowEvent, type Tool } from '../window/index.ts';
import { nativeFileManagerName } from './fileManager.ts';

/** Show a folder as a drive, where the system has such drives. */
export const nativeDriveTool: Tool = {
  id: 'native-drive',
  on: 'folder',
  label: `Add to ${nativeFileManagerName() ?? 'Explorer'}`,
  icon: PanelsTopLeft,
  menu: [1, 13],
  useOffer: () => (nativeFileManagerName() ? {} : undefined),
  useAction() {
    // Read here because a hook can't be called in the returned handler.
    const { region } = useConnectionKey();
    return ({ bucketName: bucket, currentPath: prefix }) =>
      sendWindowEvent('mirelo:open-native-drives', { bucket, prefix, region });
  },
};
