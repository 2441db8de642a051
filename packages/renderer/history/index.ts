export { compareInBackground } from './compare/compareInBackground.ts';
export { DIFF_RENDER_ROW_LIMIT, type TextComparison } from './compare/compareTexts.ts';
export { SideBySideDiff } from './compare/SideBySideDiff.tsx';
export { UnifiedDiff } from './compare/UnifiedDiff.tsx';
export { InspectorVersionsSection } from './inspector/InspectorVersionsSection.tsx';
