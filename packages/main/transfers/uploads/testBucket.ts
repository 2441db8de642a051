import {
  CreateBucketCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type PutObjectCommandInput,
  type S3Client,
} from '@aws-sdk/client-s3';

export const bucketName = 'photos';

const large = 1024 ** 2;

/** For tests: the bucket that files are uploaded to, as others than the program see and change it. */
export class TestBucket {
  readonly #client: S3Client;

  constructor(client: S3Client) {
    this.#client = client;
  }

  async create(): Promise<void> {
    await this.#client.send(new CreateBucketCommand({ Bucket: bucketName }));
  }

  async put(Key: string, Body: string, more: Partial<PutObjectCommandInput> = {}): Promise<void> {
    await this.#client.send(new PutObjectCommand({ Bucket: bucketName, Key, Body, ...more }));
  }

  /** The objects by their keys, with their content; of large ones only the size. */
  async objects(): Promise<Record<string, string | number>> {
    const { Contents = [] } = await this.#client.send(new ListObjectsV2Command({ Bucket: bucketName }));
    const objects = Contents.map(async ({ Key = '' }) => {
      const { Body } = await this.#client.send(new GetObjectCommand({ Bucket: bucketName, Key }));
      const content = await Body!.transformToString();
      return [Key, content.length > large ? content.length : content];
    });
    return Object.fromEntries(await Promise.all(objects));
  }

  /** The keys of multipart uploads that are not finished, whose parts cost money. */
  async unfinished(): Promise<string[]> {
    const { Uploads = [] } = await this.#client.send(new ListMultipartUploadsCommand({ Bucket: bucketName }));
    return Uploads.map(({ Key = '' }) => Key);
  }
}
