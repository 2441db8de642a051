/** How long a file's name may be, as `nameLength` counts. */
export const longestName = 255;

/** The length of a name as the system counts it: Linux in bytes, the others in UTF-16 units. */
export function nameLength(name: string, platform = process.platform): number {
  return platform === 'linux' ? Buffer.byteLength(name) : name.length;
}

/** Why no file can have this name on the system, as a sentence; undefined when one can. */
export function nameProblem(name: string, platform = process.platform): string | undefined {
  if (name === '') return 'Enter a name.';
  if (name === '.' || name === '..') return `“${name}” stands for a folder. Choose another name.`;
  if (platform === 'win32') {
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for.
    const [bad] = /[<>:"/\\|?*\u0000-\u001f]/.exec(name) ?? [];
    if (bad !== undefined) return cannotHold(bad);
    if (/[. ]$/.test(name)) return 'A name cannot end with a dot or a space.';
    if (/^(con|prn|aux|nul|conin\$|conout\$|(com|lpt)[1-9¹²³])\s*(\.|$)/i.test(name))
      return `Windows keeps the name “${name}” for itself. Choose another name.`;
  } else {
    const [bad] = /[/\0]/.exec(name) ?? [];
    if (bad !== undefined) return cannotHold(bad);
  }
  return nameLength(name, platform) > longestName ? 'This name is too long.' : undefined;
}

function cannotHold(character: string): string {
  return character < ' ' ? 'A name cannot hold control characters.' : `A name cannot hold “${character}”.`;
}

/** The name with the first of the extensions, unless it has one of its own. */
export function withExtension(name: string, extensions: readonly string[]): string {
  const [extension] = extensions;
  const hasOne = /^\.|\.[^.\s]+$/.test(name);
  return hasOne || !extension || extension === '*' ? name : `${name.replace(/\.$/, '')}.${extension}`;
}
