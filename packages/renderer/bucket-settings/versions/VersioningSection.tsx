/** Whether a bucket keeps the versions of its objects, and which there are. */
export function VersioningSection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
