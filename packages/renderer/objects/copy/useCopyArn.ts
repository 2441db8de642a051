/*
 * Gives a function that builds an object's ARN from bucket and key and copies it.
 */
import { useCopyText } from '../../ui/index.ts';

/** Copies the ARN of an object. */
export function useCopyArn() {
  const copyText = useCopyText();
  return (bucketName: string, key: string) =>
    copyText(`arn:aws:s3:::${bucketName}/${key}`, 'ARN', {
      title: 'ARN Copied',
      message: 'Object ARN copied to clipboard.',
    });
}
