/** The addresses at which CloudFront serves an object. */
export function InspectorCloudFrontUrls(_: { bucketName: string; objectKey: string }) {
  return null;
}
