/** The lists of a bucket's objects that S3 writes from time to time. */
export function InventorySection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
