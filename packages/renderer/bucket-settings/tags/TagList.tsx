/*
 * Shows tags read-only in one of three states: a skeleton while they are undefined, a sentence
 * when there are none, or a list of `key=value` labels. A status line for screen readers tells the
 * same.
 */
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { ExactName, Skeleton } from '../../ui/index.ts';

/** An object's tags, as far as they are known. */
export function TagList({ tags }: { tags: readonly Tag[] | undefined }) {
  // The status paragraph is drawn in every state, since screen readers announce a change of text
  // in a region that already exists.
  return (
    <>
      <p role="status" className="sr-only">
        {describeLoaded(tags)}
      </p>
      {!tags && <Skeleton className="w-2/3" />}
      {tags?.length === 0 && <p className="text-muted text-xs">No tags on this object.</p>}
      {!!tags?.length && (
        <ul className="flex flex-wrap gap-1.5">
          {tags.map(({ key, value }) => (
            <li
              key={key}
              className="wrap-anywhere min-w-0 rounded-sm border border-line-strong px-1.5 py-0.5"
            >
              <ExactName name={`${key}=${value}`} className="text-xs" />
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

/**
 * Undefined means not known yet, which is kept apart from an empty list.
 */
function describeLoaded(tags: readonly Tag[] | undefined): string {
  if (!tags) return 'Loading object tags…';
  if (!tags.length) return 'No tags on this object.';
  return `${pluralizeCount(tags.length, 'tag')} loaded.`;
}
