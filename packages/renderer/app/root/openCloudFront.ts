import { tellUnbuilt } from '../../window/index.ts';
import { isBuilt } from '../unbuilt/isBuilt.ts';
import { navigateWorkspace } from './navigation.ts';

/** Goes to CloudFront and does there what the palette asks for. What is still to be built says so. */
export function openCloudFront(action: string): Promise<boolean> | undefined {
  if (isBuilt({ kind: 'cloudfront', action })) return navigateWorkspace('cloudfront', undefined, { action });
  tellUnbuilt(action);
  return undefined;
}
