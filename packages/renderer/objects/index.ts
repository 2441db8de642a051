export { useAccountBuckets } from './all-accounts/accountBuckets.ts';
export { BucketObjectsList, type BucketObjectsListProps } from './BucketObjectsList.tsx';
export { toggleSelectionRange } from './browser/selection.ts';
export { refreshBucketList } from './bucket-list/bucketListStore.ts';
export {
  forgetUnlisted,
  isOpenedUnlisted,
  openUnlisted,
  unlistedBucketsStore,
} from './bucket-list/unlistedBuckets.ts';
export { DeepLinkPanel } from './deep-links/DeepLinkPanel.tsx';
export { DELETE_BATCH_SIZE } from './delete/useDeleteObjects.ts';
export { readModified, readSize } from './filter/compareField.ts';
export { FilterHelp } from './filter/FilterHelp.tsx';
export { type FilterMaker, parseFilter } from './filter/parseFilter.ts';
export { ObjectTableFrame } from './frame/ObjectTableFrame.tsx';
export { listingsOf, refreshListings } from './listing/cachedListings.ts';
export { useForgetListings } from './listing/useForgetListings.ts';
export { useRefreshAfterEdits } from './listing/useRefreshAfterEdits.ts';
export { useRefreshAfterMoves } from './listing/useRefreshAfterMoves.ts';
export { useObjectPreview } from './preview/useObjectPreview.ts';
export { NameCells } from './rows/NameCells.tsx';
export { ColumnHead, columnClasses, ObjectTable } from './rows/ObjectTable.tsx';
export { BucketPath } from './search/BucketPath.tsx';
export { BucketSidebar, type BucketSidebarProps } from './sidebar/BucketSidebar.tsx';
export { rowAfterKey } from './sidebar/walkThroughRows.ts';
export { confirmDiscardTexts, textEditsStore } from './text-editor/textEdits.ts';
