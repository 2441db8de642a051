/*
 * Reads the Block Public Access flags of a bucket and describes them as one setting that is read,
 * compared and written as a whole. The read goes through readPublicAccessBlock and the comparison
 * through blocksSame, so a bucket without the setting equals one whose flags are all off.
 */
import {
  DeletePublicAccessBlockCommand,
  GetPublicAccessBlockCommand,
  PutPublicAccessBlockCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import {
  publicAccessBlockFlags as flags,
  type PublicAccessBlock,
} from '@corvane/bridge/permissions/publicAccessBlock.ts';
import { readSetting } from '../../s3/settings/readSetting.ts';
import type { WholeSetting } from '../../s3/settings/replaceSeen.ts';

/** Nothing when the bucket has no such setting. */
export async function readPublicAccessBlock(
  client: S3Client,
  bucketName: string,
): Promise<PublicAccessBlock | undefined> {
  return await readSetting({
    name: 'the Block Public Access settings',
    missing: 'NoSuchPublicAccessBlockConfiguration',
    get: async () => {
      const reply = await client.send(new GetPublicAccessBlockCommand({ Bucket: bucketName }));
      const found = reply.PublicAccessBlockConfiguration;
      // Four flags that are false still count as a setting, as false is not undefined; only a
      // reply without any flag gives nothing.
      return flags.some((flag) => found?.[flag] !== undefined) ? found : undefined;
    },
  });
}

/** Whether both block the same, where a flag that is missing counts as off. */
export function blocksSame(
  one: PublicAccessBlock | null | undefined,
  other: PublicAccessBlock | null | undefined,
): boolean {
  // The negation makes undefined and false equal, so { BlockPublicAcls: false } is the same as
  // null.
  return flags.every((flag) => !one?.[flag] === !other?.[flag]);
}

/** What a bucket refuses, or `null`. `client` comes from `holdClient`. */
export function publicAccessBlockSetting(
  client: () => S3Client,
  bucketName: string,
): WholeSetting<PublicAccessBlock | null> {
  const bucket = { Bucket: bucketName };
  return {
    client,
    bucketName,
    name: 'Block Public Access settings',
    read: async () => (await readPublicAccessBlock(client(), bucketName)) ?? null,
    // null asks for removal, so it becomes a DELETE and not a PUT without flags.
    write: (PublicAccessBlockConfiguration) =>
      PublicAccessBlockConfiguration
        ? new PutPublicAccessBlockCommand({ ...bucket, PublicAccessBlockConfiguration })
        : new DeletePublicAccessBlockCommand(bucket),
    isSame: blocksSame,
  };
}
