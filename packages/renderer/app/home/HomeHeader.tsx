import { useStore } from 'zustand';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { useTranslation } from '../language/useTranslation.ts';

/** Says where the user is: on Home, and on which connection, Region and bucket. */
export function HomeHeader({ selectedBucket }: { selectedBucket: string | undefined }) {
  const { t } = useTranslation();
  const profileName = useStore(credentialsStore, (state) => state.profileName);
  const region = useStore(regionStore, (state) => state.region);
  const context = [profileName || 'Active profile', region || 'us-east-1', selectedBucket];
  return (
    <header>
      <div className="flex items-start justify-between gap-8">
        <div>
          <p className="font-medium text-accent text-xs">{t('home.eyebrow')}</p>
          <h1 className="mt-0.5 font-semibold text-xl">{t('home.title')}</h1>
        </div>
        <p className="flex min-w-0 rounded-md border border-line px-3 py-1.5 text-xs">
          {context
            .filter((place) => place !== undefined)
            .map((place, index) => (
              <span key={place} className="truncate">
                {index > 0 && <span className="px-2 text-muted">·</span>}
                {place}
              </span>
            ))}
        </p>
      </div>
      <p className="mt-0.5 text-muted">{t('home.description')}</p>
    </header>
  );
}
