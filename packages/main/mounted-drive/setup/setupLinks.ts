/** The official pages that the setup guide leads to. */
export const setupLinks = {
  rcloneGuide: 'https://rclone.org/install/',
  rcloneDownloads: 'https://rclone.org/downloads/',
  rcloneScript: 'https://rclone.org/install.sh',
  rcloneCurrent: 'https://downloads.rclone.org/',
  rcloneMount: 'https://rclone.org/commands/rclone_mount/',
  macFuse: 'https://macfuse.github.io/',
  macFuseGuide: 'https://github.com/macfuse/macfuse/wiki/Getting-Started',
  fuseT: 'https://www.fuse-t.org/',
  winFsp: 'https://winfsp.dev/',
  winFspReleases: 'https://winfsp.dev/rel/',
  libfuse: 'https://github.com/libfuse/libfuse',
} as const;

/** An address as a text names it: without its scheme, and without a slash at its end. */
export const shownAddress = (address: string) => address.replace(/^https:\/\//, '').replace(/\/$/, '');
