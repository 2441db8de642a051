export { isReadOnlyGuard } from '@corvane/bridge/workbench/profileGuard.ts';
export { AllowedChangesNotice } from './AllowedChangesNotice.tsx';
export { BuildPanel } from './build/BuildPanel.tsx';
export { ReadOnlyReason } from './ReadOnlyReason.tsx';
export { useReadOnlyProfileGuard, useReadOnlyRefusal } from './useReadOnlyProfileGuard.ts';
