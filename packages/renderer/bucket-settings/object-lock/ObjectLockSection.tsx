/** For how long new objects of a bucket are kept from being deleted. */
export function ObjectLockSection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
