/*
 * Help text for the guide that checks whether this computer can mount drives, with a section for
 * each of the three systems.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Mac and Windows are marked as untried in their own sections; optionalVirtualDrive.ts says the
 * same with “Only Linux has been tried”, so both pages change together once that is no longer so.
 * The final section promises that the guide runs nothing but rclone's version question, and any
 * further check that starts a program would break that.
 */
export const virtualDriveSetup: DocsPageText = {
  id: 'virtual-drive-setup',
  title: 'Virtual Drive Guided Setup',
  sections: [
    {
      heading: 'What It Looks For',
      content:
        'Your system, the program rclone, whether that can mount at all, and the layer for foreign filesystems. Open the command palette and type “Virtual drive setup guide”.',
    },
    {
      heading: 'On a Mac',
      content:
        'macFUSE or FUSE-T, or neither with a newer rclone, which uses the NFS client of the Mac. Nobody has tried this yet.',
      tips: [
        'The rclone of Homebrew cannot mount through FUSE. Take the one from its makers.',
        'After installing macFUSE, the Mac wants your consent and a restart.',
      ],
    },
    {
      heading: 'On Windows',
      content: 'WinFsp and rclone. This is untried as well.',
    },
    {
      heading: 'On Linux',
      content: 'FUSE 3 and rclone from your distribution are enough.',
    },
    {
      heading: 'What It Never Does',
      content:
        "It installs nothing, and runs nothing but rclone's question for its version. The commands are there for you to copy.",
    },
  ],
  relatedPages: ['optional-virtual-drive', 'external-protocols'],
};
