/*
 * Fills the height of the list with a fixed hint to choose a bucket in the sidebar.
 */
import { BucketIcon, PageState } from '../../ui/index.ts';

/** Shown while no bucket is selected. */
export function BrowserIdleState() {
  return (
    <PageState
      variant="empty"
      icon={<BucketIcon />}
      title="Select a bucket"
      description="Choose a bucket in the sidebar to view and manage its objects."
      className="h-full"
    />
  );
}
