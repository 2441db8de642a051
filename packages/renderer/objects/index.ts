export { BucketObjectsList, type BucketObjectsListProps } from './BucketObjectsList.tsx';
export { isBrowserCommand } from './browser/browserCommands.ts';
export { refreshBucketList } from './bucket-list/bucketListStore.ts';
export { useForgetListings } from './listing/useForgetListings.ts';
export { BucketSidebar, type BucketSidebarProps } from './sidebar/BucketSidebar.tsx';
