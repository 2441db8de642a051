/** How a bucket encrypts what comes without a wish of its own. */
export function DefaultEncryptionSection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
