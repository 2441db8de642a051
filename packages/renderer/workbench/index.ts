export { isReadOnlyGuard } from '@corvane/bridge/workbench/profileGuard.ts';
export { AllowedChangesNotice } from './AllowedChangesNotice.tsx';
export { AskedPanelContext } from './build/askedPanel.ts';
export { BuildPanel } from './build/BuildPanel.tsx';
export { ReadOnlyReason } from './ReadOnlyReason.tsx';
export { useProfileGuard, useReadOnlyProfileGuard, useReadOnlyRefusal } from './useReadOnlyProfileGuard.ts';
