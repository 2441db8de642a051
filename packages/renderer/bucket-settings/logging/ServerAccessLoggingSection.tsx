/** Where S3 logs the requests to a bucket. */
export function ServerAccessLoggingSection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
