/** The object that a vector was made of. */
interface VectorSource {
  bucket: string;
  key: string;
}

const s3Uri = /^s3:\/\/([^/]+)\/(.+)$/s;

/** Finds the object that a vector's metadata names as its source. */
export function vectorSourceObject(metadata: unknown): VectorSource | undefined {
  if (typeof metadata !== 'object' || metadata === null || Array.isArray(metadata)) return undefined;
  const first = (...names: string[]) =>
    String(
      names.map((name) => (metadata as Record<string, unknown>)[name]).find((value) => value != null) ?? '',
    );

  const [, uriBucket, uriKey] = s3Uri.exec(first('s3Uri', 's3_uri', 'sourceUri', 'source_uri')) ?? [];
  if (uriBucket && uriKey) return { bucket: uriBucket, key: decoded(uriKey) };

  // Bedrock names the file as it is called.
  const [, bedrockBucket, bedrockKey] = s3Uri.exec(first('x-amz-bedrock-kb-source-uri')) ?? [];
  if (bedrockBucket && bedrockKey) return { bucket: bedrockBucket, key: bedrockKey };

  const bucket = first('sourceBucket', 'source_bucket', 'bucket').trim();
  const key = first('sourceKey', 'source_key', 'objectKey', 'object_key').replace(/^\/+/, '');
  return bucket && key ? { bucket, key } : undefined;
}

/** A key with a "%" that encodes nothing was never encoded. */
function decoded(key: string): string {
  try {
    return decodeURIComponent(key);
  } catch {
    return key;
  }
}
