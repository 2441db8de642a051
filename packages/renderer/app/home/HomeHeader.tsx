/*
 * Shows the page title beside a box with the profile, the Region and, if one is selected, the
 * bucket. The profile and Region come live from their stores, while the bucket is handed in by the
 * parent.
 */
import { useStore } from 'zustand';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { useTranslation } from '../../window/index.ts';

/** Says where the user is: on Home, and on which connection, Region and bucket. */
export function HomeHeader({ selectedBucket }: { selectedBucket: string | undefined }) {
  const { t } = useTranslation();
  const profileName = useStore(credentialsStore, (state) => state.profileName);
  const region = useStore(regionStore, (state) => state.region);
  // Each separator sits at the end of the part before it, and the Region gets one only if a bucket
  // follows: "work·eu-west-1·photos", but "work·eu-west-1" without a bucket.
  const separator = <span className="px-2 text-muted">·</span>;
  return (
    <header>
      <div className="flex items-start justify-between gap-4">
        <div className="shrink-0">
          <p className="font-medium text-accent text-xs">{t('home.eyebrow')}</p>
          <h1 className="mt-0.5 font-semibold text-xl">{t('home.title')}</h1>
        </div>
        <p className="flex min-w-0 flex-wrap rounded-md border border-line px-3 py-1.5 text-xs">
          <span className="truncate">
            {profileName || 'Active profile'}
            {separator}
          </span>
          <span>
            {region || 'us-east-1'}
            {selectedBucket !== undefined && separator}
          </span>
          {selectedBucket !== undefined && <span className="truncate">{selectedBucket}</span>}
        </p>
      </div>
      <p className="mt-0.5 text-muted">{t('home.description')}</p>
    </header>
  );
}
