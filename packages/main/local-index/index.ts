export { InventoryDb } from './database/inventoryDb.ts';
export { registerPrivateSearchIPCHandlers } from './private-search/registerPrivateSearch.ts';
export { searchFreshLocalIndex } from './reading/keySearch.ts';
export { findLifecycleIndex } from './reading/lifecycleIndex.ts';
export { registerLocalIndex } from './registerLocalIndex.ts';
