/*
 * Shows a warning before a public website bucket is made, and turns the button that was pressed
 * into a yes or no. The end of the request closes the box through its signal, which counts as a
 * cancellation.
 */
import { endOfRequest } from '../../connections/index.ts';
import type { BucketServices } from '../bucketServices.ts';

/** Asks whether a bucket may be made whose content is public. Whoever signs out meanwhile has cancelled. */
export async function reviewWebsite(
  { dialogs, clients, getMainWindow }: BucketServices,
  bucketName: string,
  region: string,
): Promise<boolean> {
  const { response } = await dialogs.showMessageBox({
    parent: getMainWindow(),
    signal: endOfRequest()?.signal,
    type: 'warning',
    title: 'Review public static website creation',
    message: `Create public website bucket “${bucketName}”?`,
    detail: [
      `Profile: ${clients.getProfileName()?.trim() || 'active AWS session'}`,
      ...(region ? [`Region: ${region}`] : []),
      `Bucket: ${bucketName}`,
      '',
      'This will disable all four bucket-level S3 Public Access Block settings and add a public s3:GetObject policy for every object in this bucket.',
      'Account-level Public Access Block settings may still prevent the public policy from taking effect.',
    ].join('\n'),
    buttons: ['Cancel', 'Create public website'],
    defaultId: 0,
    cancelId: 0,
  });
  // The second button has index 1. Closing the box gives `cancelId`, so only a deliberate click
  // agrees.
  return response === 1;
}
