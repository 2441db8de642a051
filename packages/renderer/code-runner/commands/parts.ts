import { sentAsIs, word } from './quoting.ts';

/** Lines of one command, each of which the next continues. */
export function continued(...lines: string[]): string {
  return lines.join(' \\\n  ');
}

/** An option with its value, or nothing. */
export function option(name: string, value: string | undefined, write = word): string {
  return value ? ` --${name} ${write(value)}` : '';
}

/** The option that names the bucket, for what asks S3 itself. */
export function bucketOption(bucketName: string | undefined): string {
  return `--bucket ${word(sentAsIs(bucketName || 'my-bucket'))}`;
}

/** The address of a bucket, or of a folder or object in it. */
export function s3Uri(bucketName = '', key?: string): string {
  return `s3://${bucketName}${key ? `/${key}` : ''}`;
}
