/*
 * Shows directory buckets for one Region at a time, the Multi-Region Access Points, and a browser
 * for the directory bucket that was picked. The Region and the picked bucket live here, since the
 * list sets the bucket and the browser below reads it. Both children have the Region in their key,
 * so a change of Region starts them afresh. Providers that are merely compatible with S3 get a
 * notice instead.
 */
import { Network } from 'lucide-react';
import { useState } from 'react';
import {
  NeedsAws,
  RegionSelect,
  useEffectiveRegion,
  useProviderCapabilities,
} from '../../connections/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';
import { DirectoryBrowser } from './directory-buckets/DirectoryBrowser.tsx';
import { DirectoryBuckets } from './directory-buckets/DirectoryBuckets.tsx';
import { MultiRegionAccessPoints } from './multi-region/MultiRegionAccessPoints.tsx';

/** Buckets in a single zone, and addresses that lead to the nearest of several buckets. */
export function StorageTopology() {
  // The fallback also covers an empty Region, which ?? would let through.
  const selectedRegion = useEffectiveRegion() || 'us-east-1';
  const [chosen, choose] = useState<string>();
  const [browsed, browse] = useState<string>();
  // Until the user picks a Region here, the list follows the one in effect; from then on the pick
  // wins, and it holds for this panel only.
  const region = chosen ?? selectedRegion;
  const { isCompatible } = useProviderCapabilities();
  if (isCompatible)
    return (
      <WorkbenchPanel panel="storage-topology" title="Storage topology">
        <NeedsAws
          feature="Storage topology"
          description="Only AWS has directory buckets and Multi-Region Access Points."
          icon={<Network />}
        />
      </WorkbenchPanel>
    );
  return (
    <>
      <WorkbenchPanel
        panel="storage-topology"
        title="Storage topology"
        description="Directory buckets keep files in one zone and answer within milliseconds. A Multi-Region Access Point is one address for buckets in several Regions."
        actions={
          <RegionSelect
            label="Region of the directory buckets"
            title="Directory buckets are listed Region by Region"
            region={region}
            onChange={(next) => {
              // The picked bucket belongs to the Region left behind, so it has to go with it.
              // Otherwise the browser would look for that name in the new Region.
              choose(next);
              browse(undefined);
            }}
          />
        }
      >
        <div className="grid gap-6">
          <DirectoryBuckets key={region} region={region} onBrowse={browse} />
          <MultiRegionAccessPoints />
        </div>
      </WorkbenchPanel>
      <DirectoryBrowser key={`${region} ${browsed}`} region={region} bucketName={browsed} />
    </>
  );
}
