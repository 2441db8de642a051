export { InspectorVersionsSection } from './inspector/InspectorVersionsSection.tsx';
