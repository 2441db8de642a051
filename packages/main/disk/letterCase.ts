import { statfs } from 'node:fs/promises';

/** One text for all paths that some disk takes for the same. */
export function foldPath(path: string): string {
  // Some letters have two small forms, such as the Greek sigma.
  return path.toLowerCase().toUpperCase().normalize('NFC');
}

/** The file systems of Linux that keep "A" and "a" apart, by their numbers there: ext4, Btrfs, XFS, ZFS, F2FS, tmpfs, overlays, NFS. */
const exact = [0xef53, 0x9123683e, 0x58465342, 0x2fc12fc1, 0xf2f52010, 0x01021994, 0x794c7630, 0x6969];

/** Whether a folder may take "A" and "a" for the same name, as most disks of Macs and Windows do, and USB sticks everywhere. */
export async function mayIgnoreCase(folder: string): Promise<boolean> {
  if (process.platform !== 'linux') return true;
  return statfs(folder).then(
    ({ type }) => !exact.includes(type),
    () => false,
  );
}
