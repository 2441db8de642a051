/** Whom S3 tells of what happens in a bucket. */
export function NotificationsSection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
