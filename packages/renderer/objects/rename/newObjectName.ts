/** The longest key that S3 takes, in bytes of UTF-8. */
const S3_KEY_MAX_BYTES = 1_024;

/** Splits a name before its last dot. "README", ".env" and "archive." have no extension. */
export function splitExtension(name: string): { basename: string; extension: string } {
  const dot = name.lastIndexOf('.');
  if (dot <= 0 || dot === name.length - 1) return { basename: name, extension: '' };
  return { basename: name.slice(0, dot), extension: name.slice(dot) };
}

/** What is wrong with a new name for an object in the folder `prefix`. */
export function checkNewName(name: string, prefix: string): string | undefined {
  if (!name) return 'Name cannot be empty.';
  if (name.includes('/'))
    return "Name cannot contain '/'. Renaming into a different folder is not supported.";
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what it looks for
  if (/[\u0000-\u001f\u007f]/.test(name))
    return 'Name cannot contain control characters (newline, tab, NUL, etc.).';
  if (new TextEncoder().encode(prefix + name).length > S3_KEY_MAX_BYTES)
    return "Resulting key would exceed S3's 1024-byte limit (UTF-8).";
  return undefined;
}

/** What a change of the extension means for the file. */
export function extensionChangeWarning(current: string, next: string): string | undefined {
  const { extension: before } = splitExtension(current);
  const { extension: after } = splitExtension(next);
  if (before === after) return undefined;
  if (!after) return `You're removing the "${before}" extension. The file may no longer open correctly.`;
  if (!before) return `You're adding the "${after}" extension. Make sure the file's actual format matches.`;
  return `You're changing the extension from "${before}" to "${after}". The file may no longer open correctly.`;
}
