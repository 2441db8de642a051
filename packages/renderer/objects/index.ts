export { BucketObjectsList, type BucketObjectsListProps } from './BucketObjectsList.tsx';
export { BucketSidebar, type BucketSidebarProps } from './sidebar/BucketSidebar.tsx';
