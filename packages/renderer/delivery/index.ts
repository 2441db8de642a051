export { InspectorCloudFrontUrls } from './cloudfront-urls/InspectorCloudFrontUrls.tsx';
