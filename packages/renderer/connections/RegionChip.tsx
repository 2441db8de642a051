import { MapPin } from 'lucide-react';
import { useStore } from 'zustand';
import { regionStore } from './stores/regionStore.ts';

/** The Region that the user works in; nothing while none is selected. */
export function RegionChip() {
  const region = useStore(regionStore, (state) => state.region);
  if (!region) return null;
  return (
    <span data-slot="region-chip" title="Region" className="flex items-center gap-1 text-muted text-xs">
      <MapPin aria-hidden className="size-3.5" />
      {region}
    </span>
  );
}
