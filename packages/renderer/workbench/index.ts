export { isReadOnlyGuard } from '@corvane/bridge/workbench/profileGuard.ts';
export { AllowedChangesNotice } from './AllowedChangesNotice.tsx';
export { AskedPanelContext } from './askedPanel.ts';
export { ReadOnlyReason } from './ReadOnlyReason.tsx';
export { useProfileGuard, useReadOnlyProfileGuard, useReadOnlyRefusal } from './useReadOnlyProfileGuard.ts';
export { WorkbenchPanel } from './WorkbenchPanel.tsx';
