import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';

/** The addresses at which CloudFront serves an object. */
export function InspectorCloudFrontUrls(_: ObjectAddress) {
  return null;
}
