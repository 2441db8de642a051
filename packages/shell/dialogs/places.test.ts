/*
 * Gives both parsers file contents as plain strings and compares the folders they find.
 */
import { expect, it } from 'vitest';
import { parseMounts } from './drives.ts';
import { parseUserDirs } from './userFolders.ts';

it('reads where a Linux desktop has put the user folders', () => {
  const notes = `# written by the desktop
XDG_DESKTOP_DIR="$HOME/Schreibtisch"
XDG_DOWNLOAD_DIR="/data/down\\"loads/"
XDG_PICTURES_DIR="$HOME/"
XDG_DOCUMENTS_DIR="relative"
`;
  // The relative documents path is dropped, the escaped quote loses its backslash, and trailing
  // slashes go, so `$HOME/` becomes the home folder itself.
  expect(parseUserDirs(notes, '/home/me')).toEqual({
    desktop: '/home/me/Schreibtisch',
    downloads: '/data/down"loads',
    pictures: '/home/me',
  });
});

it("offers the user's volumes and none of the system's own mounts", () => {
  const mounts = `/dev/sda1 / ext4 rw 0 0
proc /proc proc rw 0 0
/dev/sdb1 /media/me/My\\040Disk vfat rw 0 0
server:/x /mnt/nas nfs rw 0 0
portal /home/me/.cache/doc fuse rw 0 0
drive /home/me/Bucket fuse rw 0 0
drive /home/me/Bucket fuse rw 0 0
`;
  // `\040` is an escaped space, and the drive listed twice comes out once.
  expect(parseMounts(mounts, '/home/me')).toEqual(['/media/me/My Disk', '/mnt/nas', '/home/me/Bucket']);
});
