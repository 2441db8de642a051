/** Whether a bucket is reached over the nearest edge location. */
export function TransferAccelerationSection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
