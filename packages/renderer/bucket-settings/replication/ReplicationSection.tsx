/** Where a bucket's objects are copied to. */
export function ReplicationSection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
