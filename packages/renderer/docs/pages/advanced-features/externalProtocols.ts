/*
 * Explains how the folder of a remote server is mounted on this computer, so that its files can be
 * dragged into a bucket.
 */
import type { DocsPageText } from '../../docsPage.ts';

/**
 * Where a section has `steps`, their order is the order of work: the connection is tested before a
 * folder is chosen and mounted. The remark on the password is no action and therefore stands in
 * `content`. virtualDriveSetup.ts refers to this id.
 */
export const externalProtocols: DocsPageText = {
  id: 'external-protocols',
  title: 'SFTP, WebDAV & FTPS Mounts',
  sections: [
    {
      heading: 'What It Is For',
      content:
        'The files that you want in a bucket lie on an old server? Make its folder one of this computer, and drag them over. It needs rclone, as the virtual drive does.',
    },
    {
      heading: 'Mounting One',
      content: 'Your password is kept in memory only.',
      steps: [
        'Open the command palette and type “SFTP”.',
        'Choose the “Protocol”, and fill in the address and your name there.',
        'Press “Test connection”.',
        'Choose an empty folder.',
        'Press “Mount remote”.',
      ],
    },
    {
      heading: 'Afterwards',
      content:
        'It is read-only unless you allow changes. Unmount it when you are done: the connection stays open until then.',
    },
  ],
  relatedPages: ['s3-compatible-connections', 'optional-virtual-drive'],
};
