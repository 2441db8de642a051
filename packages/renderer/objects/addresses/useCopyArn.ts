/*
 * Builds an ARN from bucket and key, and leaves the clipboard to the shared hook, with the
 * messages for both outcomes.
 */
import { objectArn } from '../../text/s3Addresses.ts';
import { useCopyText } from '../../ui/index.ts';

/** Copies the ARN of an object. */
export function useCopyArn() {
  const copyText = useCopyText();
  return (bucketName: string, key: string) =>
    copyText(objectArn({ bucketName, key }), {
      copied: { title: 'ARN Copied', message: 'Object ARN copied to clipboard.' },
      failed: { message: 'Could not copy ARN to clipboard.' },
    });
}
