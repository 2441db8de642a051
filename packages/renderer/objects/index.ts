export { BucketObjectsList, type BucketObjectsListProps } from './BucketObjectsList.tsx';
export { isBrowserCommand } from './browser/browserCommands.ts';
export { refreshBucketList } from './bucket-list/bucketListStore.ts';
export { ObjectTableFrame } from './frame/ObjectTableFrame.tsx';
export { useForgetListings } from './listing/useForgetListings.ts';
export { ColumnHead, columnClasses, ObjectTable } from './rows/ObjectTable.tsx';
export { BucketPath } from './search/BucketPath.tsx';
export { BucketSidebar, type BucketSidebarProps } from './sidebar/BucketSidebar.tsx';
export { rowAfterKey } from './sidebar/walkThroughRows.ts';
