import type { AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import { useEffect, useRef } from 'react';
import { CollapsibleSection, InlineNotice } from '../../ui/index.ts';
import { AnnotationContentView } from './AnnotationContentView.tsx';

/** What others did while the user wrote. */
export interface Change {
  what: 'object' | 'annotation';
  /** What has the annotation's name now, as far as it is known. */
  entry: AnnotationEntry | undefined;
}

interface Props {
  change: Change;
  bucketName: string;
  objectKey: string;
}

/** Says why the annotation was not saved, and what saving it now would do. */
export function ChangedNotice({ change, bucketName, objectKey }: Props) {
  const { what, entry } = change;
  const place = useRef<HTMLDivElement>(null);
  // The user may have scrolled down to the end of the text.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change is a new one to tell of
  useEffect(() => {
    place.current?.scrollIntoView({ block: 'nearest' });
  }, [change]);

  const title =
    what === 'object'
      ? 'The object was replaced meanwhile'
      : entry
        ? 'Somebody else has changed this annotation meanwhile'
        : 'This annotation is gone';
  return (
    <InlineNotice ref={place} variant="warning" role="alert" title={title}>
      {what === 'object' ? (
        'Your text is not saved yet. Save it again to put it on the new object.'
      ) : entry ? (
        <>
          Your text is not saved yet. Save it again to replace theirs.
          <CollapsibleSection title="Show theirs" className="mt-2">
            <AnnotationContentView bucketName={bucketName} objectKey={objectKey} entry={entry} />
          </CollapsibleSection>
        </>
      ) : (
        'It was deleted, or the object was replaced. Your text is not saved yet: save it again to add it anew.'
      )}
    </InlineNotice>
  );
}
