export { isReadOnlyGuard } from '@corvane/bridge/workbench/profileGuard.ts';
export { ReadOnlyReason } from './ReadOnlyReason.tsx';
export { useReadOnlyProfileGuard } from './useReadOnlyProfileGuard.ts';
