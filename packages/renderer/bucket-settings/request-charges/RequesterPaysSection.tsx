/** Who pays for a bucket's requests. */
export function RequesterPaysSection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
