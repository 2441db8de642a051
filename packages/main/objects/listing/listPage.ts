import {
  ListObjectsV2Command,
  type ListObjectsV2CommandInput,
  type ListObjectsV2CommandOutput,
  type S3Client,
} from '@aws-sdk/client-s3';

/**
 * Lists one page with the keys exactly as they are stored. S3 is asked to encode them: XML cannot carry control
 * characters, and its readers change line breaks.
 */
export async function listPage(
  client: S3Client,
  input: ListObjectsV2CommandInput,
): Promise<ListObjectsV2CommandOutput> {
  const page = await client.send(new ListObjectsV2Command({ ...input, EncodingType: 'url' }));
  // To the client any web page is an empty listing, as from a proxy that asks to sign in.
  if ((page.Name ?? page.IsTruncated ?? page.Contents) === undefined) {
    const message = 'What answered is no S3 storage. It may be a proxy, or the web console of the server.';
    throw Object.assign(new Error(message), { code: 'InvalidResponse' });
  }
  // Some servers do not know how to, and then do not say that they did.
  if (page.EncodingType !== 'url') return page;
  for (const object of page.Contents ?? []) object.Key = decodeKey(object.Key ?? '');
  for (const folder of page.CommonPrefixes ?? []) folder.Prefix = decodeKey(folder.Prefix ?? '');
  return page;
}

/** Reads an encoded key; a blank may come as "+". */
function decodeKey(encoded: string): string {
  if (!encoded.includes('%') && !encoded.includes('+')) return encoded;
  try {
    return decodeURIComponent(encoded.replaceAll('+', ' '));
  } catch {
    // No text in UTF-8, as some servers keep from file systems: nothing better can be shown.
    return encoded;
  }
}
