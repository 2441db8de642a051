import { BucketSidebar, type BucketSidebarProps } from './BucketSidebar.tsx';

/** For tests: the open sidebar in Browse, unless told otherwise. */
export function TestSidebar(props: Partial<BucketSidebarProps>) {
  return (
    <div style={{ height: 700 }}>
      <BucketSidebar
        isOpen
        viewMode="browse"
        selectedBucket={undefined}
        onSelectBucket={() => {}}
        onViewModeChange={() => {}}
        {...props}
      />
    </div>
  );
}
