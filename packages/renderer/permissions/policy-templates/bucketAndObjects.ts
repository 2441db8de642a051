import { bucketArn } from '../../text/s3Addresses.ts';

/** A bucket and everything in it, as a policy names them. */
export function bucketAndObjects(bucketName: string): string[] {
  return [bucketArn(bucketName), `${bucketArn(bucketName)}/*`];
}
