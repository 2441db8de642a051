import type { ListMode, ViewMode } from '../../window/index.ts';
import { ThumbnailRequestBadge } from '../gallery/ThumbnailRequestBadge.tsx';
import type { ThumbnailLoader } from '../gallery/thumbnailLoader.ts';
import { ObjectListModeToggle, ObjectViewModeToggle } from './ObjectToggles.tsx';

export interface ObjectViewControlsProps {
  mode: ListMode;
  onModeChange: (mode: ListMode) => void;
  viewMode: ViewMode;
  onViewModeChange: (mode: ViewMode) => void;
  thumbnailLoader: ThumbnailLoader;
  /** The Region whose prices hold; empty on a compatible server. */
  region: string;
  /** The date of the built-in prices. */
  priceCapturedAt: string;
}

/** How the objects are shown, and what the thumbnails of a gallery take. */
export function ObjectViewControls({
  mode,
  onModeChange,
  viewMode,
  onViewModeChange,
  thumbnailLoader,
  region,
  priceCapturedAt,
}: ObjectViewControlsProps) {
  return (
    <div className="flex flex-wrap items-center justify-end gap-x-3 gap-y-2">
      {viewMode === 'gallery' && (
        <ThumbnailRequestBadge loader={thumbnailLoader} region={region} priceCapturedAt={priceCapturedAt} />
      )}
      <div className="flex gap-3 @max-xl:gap-2">
        <ObjectViewModeToggle mode={viewMode} onChange={onViewModeChange} />
        <ObjectListModeToggle mode={mode} onChange={onModeChange} />
      </div>
    </div>
  );
}
