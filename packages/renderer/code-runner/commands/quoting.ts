/** Means the same to a shell with quotes as without. */
const plain = /^[\w@%+=:,./-]+$/;

/** The text as one word that no shell reads anything else into. */
export function shellSingleQuote(value: string): string {
  return `'${value.replaceAll("'", `'"'"'`)}'`;
}

/** The text as one word, quoted only where it has to be. */
export function word(value: string): string {
  return plain.test(value) ? value : shellSingleQuote(value);
}

/** The text as one word in quotes. */
export function quoted(value: string): string {
  return plain.test(value) ? `"${value}"` : shellSingleQuote(value);
}

/** A path on this computer. The home folder's "~" has its meaning outside quotes only. */
export function localPath(path: string): string {
  const inHome = /^~[\\/](.+)$/s.exec(path)?.[1];
  if (inHome) return `~/${quoted(inHome)}`;
  // It would be taken for an option. A single "-" is the command's own output.
  return quoted(/^-./s.test(path) ? `./${path}` : path);
}

/**
 * A value that the AWS CLI sends as it is. In place of "file://…" it would send what is in that local file.
 */
export function sentAsIs(value: string): string {
  if (/^fileb?:\/\//.test(value))
    throw new Error(`The AWS CLI takes "${value}" for a file on this computer, and would send its content.`);
  return value;
}
