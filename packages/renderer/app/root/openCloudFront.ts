import { navigateWorkspace } from './navigation.ts';

/** Goes to CloudFront and does there what the palette asks for. */
export function openCloudFront(action: string): Promise<boolean> {
  return navigateWorkspace('cloudfront', undefined, { action });
}
