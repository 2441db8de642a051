import { GetBucketPolicyCommand, type S3Client } from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { copySourceOf } from './conditions.ts';
import { allows } from './policies.ts';

/** The account of keys which name no other. Tests prepare their data with it: it may do everything, and lets everybody in. */
const defaultAccount = '123456789012';

/** The accounts that buckets belong to: moto lets everybody into every bucket, whoever the owner is said to be. */
export class Owners {
  #moto: S3Client;
  #accounts = new Map<string, string>();

  constructor(moto: S3Client) {
    this.#moto = moto;
  }

  /** To call when a bucket was made. */
  note(bucket: string, account = defaultAccount): void {
    this.#accounts.set(bucket, account);
  }

  forget(): void {
    this.#accounts.clear();
  }

  async refuse(request: AwsRequest, account = defaultAccount): Promise<Response | undefined> {
    const { headers, operation } = request;
    if (!request.bucket || !request.accessKeyId || operation === 'CreateBucket') return undefined;
    const source = copySourceOf(request);
    const isRefused =
      !this.#isOwner(request.bucket, headers['x-amz-expected-bucket-owner']) ||
      !this.#isOwner(source?.bucket, headers['x-amz-source-expected-bucket-owner']) ||
      !(await this.#mayUse(account, actionOf(request), request)) ||
      !(await this.#mayUse(account, source?.versionId ? 'GetObjectVersion' : 'GetObject', source));
    return isRefused
      ? errorReply(request, { status: 403, code: 'AccessDenied', message: 'Access Denied' })
      : undefined;
  }

  #isOwner(bucket = '', account?: string): boolean {
    const owner = this.#accounts.get(bucket);
    return !owner || !account || owner === account;
  }

  async #mayUse(
    account: string,
    action: string,
    { bucket: Bucket = '', key }: Partial<Pick<AwsRequest, 'bucket' | 'key'>> = {},
  ): Promise<boolean> {
    const owner = this.#accounts.get(Bucket) ?? defaultAccount;
    if ([owner, defaultAccount].includes(account) || owner === defaultAccount) return true;
    const { Policy } = await this.#moto
      .send(new GetBucketPolicyCommand({ Bucket }))
      .catch(() => ({}) as never);
    return (
      !!Policy && allows(Policy, account, `s3:${action}`, key === undefined ? Bucket : `${Bucket}/${key}`)
    );
  }
}

/** The right that an operation takes, where it is not called like it. */
const actions: Record<string, string> = {
  HeadObject: 'GetObject',
  HeadBucket: 'ListBucket',
  ListObjects: 'ListBucket',
  ListObjectsV2: 'ListBucket',
  ListObjectVersions: 'ListBucketVersions',
  ListMultipartUploads: 'ListBucketMultipartUploads',
  ListParts: 'ListMultipartUploadParts',
  CopyObject: 'PutObject',
  CreateMultipartUpload: 'PutObject',
  UploadPart: 'PutObject',
  UploadPartCopy: 'PutObject',
  CompleteMultipartUpload: 'PutObject',
  DeleteObjects: 'DeleteObject',
};

function actionOf({ operation = '', query }: AwsRequest): string {
  const action = actions[operation] ?? operation;
  return query.versionId ? action.replace(/Object/, 'ObjectVersion') : action;
}
