export { InspectorVersionsSection } from './inspector/InspectorVersionsSection.tsx';
export { diffLines } from './line-diff/diffLines.ts';
