import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { isWithinTransferWindow } from '@corvane/bridge/folder-sync/transferWindow.ts';
import { activeProfile } from '../../workbench/index.ts';
import type { FolderSyncServices } from '../services.ts';

type Guard = Pick<FolderSyncServices, 'workbench'>;

/** Whether the signed-in profile may be written to. What nobody has asked for is not worth a line in the audit log. */
export function mayWrite({ workbench }: Guard): boolean {
  return !workbench.profiles.blocks(activeProfile(workbench));
}

/** Whether a profile's work may begin now that nobody has asked for. */
export function mayWorkNow(profile: FolderSyncProfile, guard: Guard): boolean {
  return mayWrite(guard) && isWithinTransferWindow(profile);
}
