import type { SignedForm } from '@corvane/bridge/delivery/dropZones.ts';

export type CommandShell = 'posix' | 'powershell';

interface Command {
  presigned: SignedForm;
  shell: CommandShell;
  contentType: string;
  allowedContentTypes: readonly string[];
  expiresAt?: string;
}

const typePattern = /^[\w!#$&^.+-]+\/[\w!#$&^.+-]+$/;

/** Writes the command that uploads one file without the page. Fails with what is missing for it. */
export function buildDropZoneCurlCommand({
  presigned: { url, fields, keyPrefix },
  shell,
  contentType: typed,
  allowedContentTypes: allowed,
  expiresAt = '',
}: Command): string {
  const contentType = typed.trim();
  if (!typePattern.test(contentType)) throw new Error("Enter the file's MIME type, for example image/png.");
  if (allowed.length && !allowed.some((type) => contentType.startsWith(type)))
    throw new Error(`MIME type must match: ${allowed.join(', ')}.`);
  if (Date.parse(expiresAt) <= Date.now())
    throw new Error('This Drop Zone has expired. Renew it before copying an upload command.');
  if ('key' in fields || 'Content-Type' in fields)
    throw new Error('Upload policy contains duplicate file fields. Refresh the Drop Zone.');

  const quote = quotes[shell];
  const form = { key: `${keyPrefix}<your-filename>`, 'Content-Type': contentType, ...fields };
  const [program, path] =
    shell === 'powershell'
      ? ["$PSNativeCommandArgumentPassing = 'Standard'; & curl.exe", 'C:/path/to/your/file']
      : ['curl', '/path/to/your/file'];
  return [
    program,
    '--fail-with-body',
    '--url',
    quote(url),
    ...Object.entries(form).flatMap(([name, value]) => ['--form-string', quote(`${name}=${value}`)]),
    '--form',
    quote(`file=@"${path}"`),
  ].join(' ');
}

/** Makes one argument of a text, whatever is in it. PowerShell takes each of these marks for the end of a text. */
const quotes: Record<CommandShell, (text: string) => string> = {
  posix: (text) => `'${text.replaceAll("'", `'"'"'`)}'`,
  powershell: (text) => `'${text.replace(/['‘’‚‛]/g, '$&$&')}'`,
};
