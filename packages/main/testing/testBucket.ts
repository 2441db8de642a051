import {
  DeleteObjectCommand,
  GetObjectCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type PutObjectCommandInput,
  type S3Client,
} from '@aws-sdk/client-s3';
import { repeatHeaders } from '../s3/repeatHeaders.ts';

/** For tests: reads and changes the bucket "photos" as somebody else does. */
export function testBucket(aws: { client(): S3Client; endpoint: string }) {
  const Bucket = 'photos';
  const put = (Key: string, Body: string | Buffer, more: Partial<PutObjectCommandInput> = {}) => {
    const command = new PutObjectCommand({ Bucket, Key, Body: Buffer.from(Body), ...more });
    command.middlewareStack.use(repeatHeaders());
    return aws.client().send(command);
  };
  return {
    /** The endpoints by which it can be reached. */
    places: [
      ['AWS', undefined],
      ['a compatible server', aws.endpoint],
    ] as const,

    put,

    remove: (Key: string) => aws.client().send(new DeleteObjectCommand({ Bucket, Key })),

    head: (Key: string) => aws.client().send(new HeadObjectCommand({ Bucket, Key })),

    /** All objects by their keys, with their content. */
    async objects(): Promise<Record<string, string>> {
      const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket }));
      const found = Contents.map(async ({ Key }) => {
        const { Body } = await aws.client().send(new GetObjectCommand({ Bucket, Key }));
        return [Key, await Body!.transformToString()];
      });
      return Object.fromEntries(await Promise.all(found));
    },

    /** Writes files of the folder, and objects of the bucket. */
    async fill(
      folder: { write(name: string, content: string): void },
      files: Record<string, string>,
      there: Record<string, string>,
    ) {
      for (const [name, content] of Object.entries(files)) folder.write(name, content);
      for (const [key, content] of Object.entries(there)) await put(key, content);
    },
  };
}
