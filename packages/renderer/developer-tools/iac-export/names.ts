/** A part of names for resources, without anything but letters and digits. */
export function alphanumericOnly(bucketName: string): string {
  return withLetterFirst(bucketName.replace(/[^a-z\d]/gi, ''), 'bucket');
}

/** As classes are named: "MyBucket" for "my-bucket". */
export function pascalBucketName(bucketName: string): string {
  const words = bucketName.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());
  const name = words.charAt(0).toUpperCase() + words.slice(1);
  return withLetterFirst(name.replace(/[^a-z\d]/gi, ''), 'Bucket');
}

/** As Terraform names resources: "my_bucket_logs" for "my-bucket.logs". */
export function terraformIdentifier(bucketName: string): string {
  return withLetterFirst(bucketName.replace(/\W/g, '_'), 'bucket_');
}

/** No language lets a name begin with a digit, as a bucket's may. */
function withLetterFirst(name: string, before: string): string {
  return /^\d/.test(name) ? before + name : name;
}
