export { mayChange } from './channelEffect.ts';
export { createWorkbench, type KeptWorkbench } from './createWorkbench.ts';
export { registerKnowledgeBases } from './knowledge-bases/registerKnowledgeBases.ts';
export { activeProfile, installGlobalMutationGuard, isReadOnly, type Workbench } from './mutationGuard.ts';
export { recordedChange } from './recordedChange.ts';
export { registerAuditLog } from './registerAuditLog.ts';
export { registerProfileGuard } from './registerProfileGuard.ts';
export {
  createSavedProfileGuard,
  type MutationTarget,
  type SavedProfileGuard,
} from './savedProfileGuard.ts';
export { RecentWrites } from './undo/recentWrites.ts';
export { registerUndo } from './undo/registerUndo.ts';
export { registerVectors } from './vectors/registerVectors.ts';
