/** When objects of Intelligent-Tiering are archived. */
export function IntelligentTieringSection({ bucketName }: { bucketName: string }) {
  return <p>{bucketName}</p>;
}
