import { Box, Database, FolderTree, History, ListChecks } from 'lucide-react';
import { CollapsibleSection } from '../../../ui/index.ts';
import { PolicyBucketContext } from './PolicyBucketContext.tsx';
import { PolicyObjectContext } from './PolicyObjectContext.tsx';
import { PolicyPrefixContext } from './PolicyPrefixContext.tsx';
import { PolicySnapshotHistory } from './PolicySnapshotHistory.tsx';
import { PolicyValidationSection } from './PolicyValidationSection.tsx';

interface Props {
  bucketName: string;
  /** What stands in the editor; nothing before the bucket's policy was read. */
  text: string | undefined;
  /** Puts a policy that the bucket has had into the editor; nothing while that cannot be. */
  onRestore: ((text: string) => void) | undefined;
}

/** What one needs to know while writing a bucket's policy. */
export function PolicyContextPanel({ bucketName, text, onRestore }: Props) {
  return (
    <div className="divide-y divide-line px-4 *:py-3">
      <CollapsibleSection title="Object" icon={<Box aria-hidden />} defaultOpen>
        <PolicyObjectContext bucketName={bucketName} />
      </CollapsibleSection>
      <CollapsibleSection title="Bucket" icon={<Database aria-hidden />} defaultOpen>
        <PolicyBucketContext bucketName={bucketName} />
      </CollapsibleSection>
      <CollapsibleSection title="Prefixes" icon={<FolderTree aria-hidden />} defaultOpen>
        <PolicyPrefixContext bucketName={bucketName} />
      </CollapsibleSection>
      <CollapsibleSection title="Validation" icon={<ListChecks aria-hidden />} defaultOpen>
        <PolicyValidationSection text={text} />
      </CollapsibleSection>
      <CollapsibleSection title="History" icon={<History aria-hidden />}>
        <div ref={bringIntoView}>
          <PolicySnapshotHistory bucketName={bucketName} onRestore={onRestore} />
        </div>
      </CollapsibleSection>
    </div>
  );
}

/** What opens at the panel's lower edge would be out of sight. */
function bringIntoView(element: HTMLElement | null): void {
  element?.scrollIntoView({ block: 'nearest' });
}
