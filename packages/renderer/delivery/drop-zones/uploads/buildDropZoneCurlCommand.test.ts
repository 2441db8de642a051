/*
 * Pins the exact command text for both shells, and the reason given for each refused input. Whole
 * strings are compared, so the order of the arguments counts as well.
 */
import { expect, test } from 'vitest';
import { buildDropZoneCurlCommand } from './buildDropZoneCurlCommand.ts';

/**
 * The prefix holds a straight apostrophe and two curly ones, because the shells differ in which of
 * them end a quoted text.
 */
const presigned = {
  url: 'https://inbox.s3.eu-west-1.amazonaws.com/',
  fields: { 'x-amz-algorithm': 'AWS4-HMAC-SHA256', policy: 'e30=' },
  keyPrefix: "It's ‘in’/abc-",
};
const build = (more: Partial<Parameters<typeof buildDropZoneCurlCommand>[0]> = {}) =>
  buildDropZoneCurlCommand({
    presigned,
    shell: 'posix',
    contentType: ' image/png ',
    allowedContentTypes: ['image/'],
    ...more,
  });

test('writes a command in which a name stays one argument, whatever is in it', () => {
  // Contains nothing to escape, so it is the same in both shells. The type has lost the spaces
  // typed around it.
  const rest = `--form-string 'Content-Type=image/png' --form-string 'x-amz-algorithm=AWS4-HMAC-SHA256' --form-string 'policy=e30='`;
  expect(build()).toBe(
    `curl --fail-with-body --url '${presigned.url}' --form-string 'key=It'"'"'s ‘in’/abc-<your-filename>' ${rest} --form 'file=@"/path/to/your/file"'`,
  );
  // PowerShell ends a text at each of these marks.
  expect(build({ shell: 'powershell' })).toBe(
    `$PSNativeCommandArgumentPassing = 'Standard'; & curl.exe --fail-with-body --url '${presigned.url}' --form-string 'key=It''s ‘‘in’’/abc-<your-filename>' ${rest} --form 'file=@"C:/path/to/your/file"'`,
  );
});

/**
 * Long past. Where a wrong type comes with it, the complaint about the type must win, which fixes
 * the order of the checks.
 */
const expiresAt = '2020-01-01T00:00:00Z';
test.each([
  [{ contentType: 'image', expiresAt }, "Enter the file's MIME type, for example image/png."],
  [{ contentType: 'image/png; charset=utf-8' }, "Enter the file's MIME type, for example image/png."],
  [{ contentType: 'Image/png', expiresAt }, 'MIME type must match: image/.'],
  [{ expiresAt }, 'This Drop Zone has expired. Renew it before copying an upload command.'],
  [
    { presigned: { ...presigned, fields: { key: 'a' } } },
    'Upload policy contains duplicate file fields. Refresh the Drop Zone.',
  ],
])('refuses %j', (fields, reason) => {
  // 'Image/png' fails because allowed types are compared with regard to case.
  expect(() => build(fields)).toThrow(reason);
});
