import { access, readdir, readFile, readlink } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Place } from './messages.ts';

/** The root of the file system and the mounted volumes; on Windows, the drives. */
export function findDrives(): Promise<Place[]> {
  if (process.platform === 'win32') return windowsDrives();
  return process.platform === 'darwin' ? macVolumes() : linuxVolumes();
}

async function linuxVolumes(): Promise<Place[]> {
  const points = parseMounts(await readFile('/proc/self/mounts', 'utf8').catch(() => ''), homedir());
  return [
    { kind: 'computer', name: 'Computer', folder: '/' },
    ...points.map((folder): Place => ({ kind: 'volume', name: basename(folder), folder })),
  ];
}

/** The mount points that are the user's: removable and network drives, and what was mounted below the home folder. */
export function parseMounts(text: string, home: string): string[] {
  const places = ['/media/', '/run/media/', '/mnt/', `${home}/`];
  const points = readMountPoints(text).map(({ folder }) => folder);
  return [...new Set(points)].filter(
    (point) => places.some((place) => point.startsWith(place)) && !point.includes('/.'),
  );
}

/** Reads the system's list of what is mounted. */
export function readMountPoints(text: string): { folder: string; type: string }[] {
  return text.split('\n').map((line) => {
    const [, folder = '', type = ''] = line.split(' ');
    return { folder: folder.replace(/\\([0-7]{3})/g, fromOctal), type };
  });
}

function fromOctal(_: string, digits: string): string {
  return String.fromCharCode(Number.parseInt(digits, 8));
}

async function macVolumes(): Promise<Place[]> {
  const names = await readdir('/Volumes').catch(() => []);
  const volumes = names
    .filter((name) => !name.startsWith('.'))
    .map((name) => ({ name, folder: join('/Volumes', name) }));
  return Promise.all(
    volumes.map(async ({ name, folder }): Promise<Place> => {
      // The system's own volume is a link to the root.
      const isRoot = (await readlink(folder).catch(() => '')) === '/';
      return isRoot ? { kind: 'computer', name, folder: '/' } : { kind: 'volume', name, folder };
    }),
  );
}

async function windowsDrives(): Promise<Place[]> {
  const letters = Array.from({ length: 26 }, (_, index) => String.fromCharCode(65 + index));
  const there = await Promise.all(
    letters.map((letter) => {
      const answers = access(`${letter}:\\`).then(
        () => true,
        () => false,
      );
      // A network drive whose server is away answers only after a long time.
      return Promise.race([answers, wait(700, false)]);
    }),
  );
  return letters
    .filter((_, index) => there[index])
    .map((letter) => ({ kind: 'volume', name: `${letter}:`, folder: `${letter}:\\` }));
}
