export { isReadOnlyGuard } from '@corvane/bridge/workbench/profileGuard.ts';
export { useReadOnlyProfileGuard } from './useReadOnlyProfileGuard.ts';
