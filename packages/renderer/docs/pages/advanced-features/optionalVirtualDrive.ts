/*
 * Help text for mounting a folder of a bucket as a folder of this computer by means of rclone. It
 * goes from what is needed, through keys, delayed uploads and refreshing, to failures and offline
 * copies.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Two kinds of local data must not be mixed up in the wording. Files that wait are changes still
 * to be sent, and “Upload now” sends what a crash has left; a pinned prefix is a copy whose
 * changes are not sent back. Read-only is described as the default because a deletion in the drive
 * is one in the bucket. Several pages refer to this id, among them virtualDriveSetup.ts and
 * externalProtocols.ts.
 */
export const optionalVirtualDrive: DocsPageText = {
  id: 'optional-virtual-drive',
  title: 'Optional Virtual Drive Companion',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'A folder of a bucket becomes a folder of this computer, for every program. Choose “Virtual drive” in the menu “More”.',
    },
    {
      heading: 'What It Needs',
      content:
        'The program rclone, and a layer for foreign filesystems: FUSE on Linux, macFUSE on a Mac, WinFsp on Windows. Only Linux has been tried. The guided setup tells what is missing.',
    },
    {
      heading: 'Looking, Not Changing',
      content:
        'A drive is read-only unless you tick “Allow writes and deletes”. Many programs write where you do not expect it, and a deletion there is one in the bucket.',
    },
    {
      heading: 'Keys',
      content:
        'The drive gets short-lived keys, and none is written to disk. It belongs to the account that you are in, and goes when you sign out.',
    },
    {
      heading: 'Files That Wait',
      content:
        'What you save is kept here first and sent some seconds later. Unmounting waits for it. What is left after a crash shows as “Retained cached data”, and “Upload now” sends it.',
    },
    {
      heading: 'How Fresh It Is',
      content:
        "Others' changes show after a while, or at once with “Refresh”. Two people should not change the same file through drives: the last one to save wins.",
    },
    {
      heading: 'When Something Stops',
      content:
        'If rclone ends, the folder is empty or gives errors. Unmount it, and mount it again. Nothing in the bucket is lost by that.',
    },
    {
      heading: 'Offline',
      content:
        '“Pin / refresh this prefix” keeps a whole copy on this computer, which opens without a network. It is a copy: changes in it are not sent back.',
    },
  ],
  relatedPages: [
    'finder-explorer-drives',
    'virtual-drive-setup',
    'desktop-folder-bridge',
    's3-compatible-connections',
    'cost-permission-preflight',
    'crash-proof-transfers',
  ],
};
