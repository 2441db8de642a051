export { useDistributions } from './cloudfront/useDistributions.ts';
export { InspectorCloudFrontUrls } from './cloudfront-urls/InspectorCloudFrontUrls.tsx';
