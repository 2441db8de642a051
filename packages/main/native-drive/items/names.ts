/** Whose rules for names hold. */
export type DrivePlatform = 'darwin' | 'win32' | 'linux';

const junkNames = new Set([
  '.ds_store',
  'thumbs.db',
  'desktop.ini',
  '.localized',
  'icon\r',
  '.apdisk',
  '.trashes',
  '.fseventsd',
  '.spotlight-v100',
  '.temporaryitems',
]);

const editorTempName = /^(~\$.*|~w(rl|rd|rf)[0-9a-f]{3,5}\.tmp|\.~lock\..+#|\..+\.sw[a-p])$/s;

/** Whether a name is of the local file system's own bookkeeping. */
export function isJunkName(name: string): boolean {
  const lower = name.toLowerCase();
  return junkNames.has(lower) || lower.startsWith('._');
}

/** Whether an editor keeps its locks and unsaved changes under such a name. */
export function isEditorTempName(name: string): boolean {
  return editorTempName.test(name.toLowerCase());
}

/** Whether a file of that name stays on this computer. */
export function isLocalOnlyName(name: string): boolean {
  return isJunkName(name) || isEditorTempName(name);
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: keys may hold them.
const controlCharacter = /[\0-\x1f\x7f]/;
const deviceName = /^(con|prn|aux|nul|(com|lpt)[0-9¹²³])(\..*)?$/is;

/** Why no file or folder of this computer can have the name; nothing when one can. */
export function invalidNameReason(name: string, platform: DrivePlatform): string | null {
  if (!name) return 'empty name';
  if (name === '.' || name === '..') return 'reserved name';
  if (Buffer.byteLength(name) > 255) return 'name longer than 255 bytes';
  if (controlCharacter.test(name)) return 'control character';
  if (name.includes('/')) return 'slash';
  if (platform !== 'win32') return null;
  if (/[<>:"\\|?*]/.test(name)) return "character Windows doesn't allow";
  if (/[. ]$/.test(name)) return 'ends with a dot or space';
  return deviceName.test(name) ? 'reserved Windows device name' : null;
}

/** Two names with the same one cannot be in one folder of Finder or Explorer. */
export function collisionKey(name: string): string {
  return name.normalize('NFC').toLowerCase();
}
