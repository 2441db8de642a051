import { type DrivePlatform, invalidNameReason } from '../items/names.ts';

interface NamedDrive {
  bucket: string;
  prefix: string;
  displayName?: unknown;
}

const longest = 64;

/** The name that a drive gets in the file manager: the wanted one, or that of its folder. */
export function driveDisplayName(
  { bucket, prefix, displayName }: NamedDrive,
  platform: DrivePlatform,
): string {
  const wanted = typeof displayName === 'string' ? displayName.trim() : '';
  const own = prefix ? `${bucket} – ${prefix.split('/').at(-1)}` : bucket;
  const name = (wanted || own)
    // biome-ignore lint/suspicious/noControlCharactersInRegex: names may hold them.
    .replace(/[\0-\x1f\x7f/\\:<>"|?*]/g, '-')
    .replace(/[. ]+$/, '')
    .slice(0, longest)
    .trim();
  return name && !invalidNameReason(name, platform) ? name : 'Corvane drive';
}

/** The name, with a number behind it where another drive has it already. */
export function uniqueName(name: string, taken: readonly string[]): string {
  const isTaken = (other: string) => taken.some((each) => each.toLowerCase() === other.toLowerCase());
  let free = name;
  for (let count = 2; isTaken(free); count++) free = `${name.slice(0, longest - 6)} (${count})`;
  return free;
}
