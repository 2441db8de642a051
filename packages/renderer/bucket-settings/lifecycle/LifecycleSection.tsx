/** What happens to a bucket's objects as they grow old. */
export function LifecycleSection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
