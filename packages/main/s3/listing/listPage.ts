import {
  ListObjectsV2Command,
  type ListObjectsV2CommandInput,
  type ListObjectsV2CommandOutput,
  type S3Client,
} from '@aws-sdk/client-s3';
import { decodeKey } from './decodeKey.ts';
import { refuseEndless, refuseOtherKeys, refuseWebPage } from './refuseListing.ts';

/**
 * Lists one page with the keys exactly as they are stored. S3 is asked to encode them: XML cannot carry control
 * characters, and its readers change line breaks. Whoever deletes or overwrites by listings relies on them, so a page
 * that does not answer what was asked is a failure.
 */
export async function listPage(
  client: S3Client,
  input: ListObjectsV2CommandInput,
): Promise<ListObjectsV2CommandOutput> {
  const page = await client.send(new ListObjectsV2Command({ ...input, EncodingType: 'url' }));
  refuseWebPage(page.Name ?? page.IsTruncated ?? page.Contents);
  // Some servers send an empty element where there is nothing.
  page.Contents = page.Contents?.filter(({ Key }) => Key);
  page.CommonPrefixes = page.CommonPrefixes?.filter((folder) => folder.Prefix);
  // Some servers do not know how to encode, and then do not say that they did.
  if (page.EncodingType === 'url') {
    for (const object of page.Contents ?? []) object.Key = decodeKey(object.Key!, input.Prefix);
    for (const folder of page.CommonPrefixes ?? []) folder.Prefix = decodeKey(folder.Prefix!, input.Prefix);
  }
  if (page.IsTruncated === false) page.NextContinuationToken = undefined;
  refuseOtherKeys(input.Prefix, [
    ...(page.Contents ?? []).map(({ Key = '' }) => Key),
    ...(page.CommonPrefixes ?? []).map(({ Prefix = '' }) => Prefix),
  ]);
  refuseEndless(client, input, page);
  return page;
}
