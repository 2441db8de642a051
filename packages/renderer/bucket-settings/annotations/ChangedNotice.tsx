import type { AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import { CollapsibleSection, InlineNotice } from '../../ui/index.ts';
import { AnnotationContentView } from './AnnotationContentView.tsx';

/** What others did while the user wrote: replaced the object, or made this of the annotation, if it is still there. */
export type Change = 'object' | { entry: AnnotationEntry | undefined };

interface Props {
  change: Change;
  bucketName: string;
  objectKey: string;
}

/** Says why the annotation was not saved, and what saving it now would do. */
export function ChangedNotice({ change, bucketName, objectKey }: Props) {
  if (change === 'object')
    return (
      <Notice title="The object was replaced meanwhile">
        Your text is not saved yet. Save it again to put it on the new object.
      </Notice>
    );
  if (!change.entry)
    return (
      <Notice title="This annotation is gone">
        It was deleted, or the object was replaced. Your text is not saved yet: save it again to add it anew.
      </Notice>
    );
  return (
    <Notice title="Somebody else has changed this annotation meanwhile">
      Your text is not saved yet. Save it again to replace theirs.
      <CollapsibleSection title="Show theirs" className="mt-2">
        <AnnotationContentView {...{ bucketName, objectKey }} entry={change.entry} />
      </CollapsibleSection>
    </Notice>
  );
}

function Notice(props: { title: string; children: React.ReactNode }) {
  return <InlineNotice variant="warning" role="alert" {...props} />;
}
