import { Box, Database, FolderTree, History, ListChecks } from 'lucide-react';
import type { ReactNode } from 'react';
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
  const sections: [title: string, icon: ReactNode, content: ReactNode][] = [
    ['Object', <Box key="" />, <PolicyObjectContext key="" bucketName={bucketName} />],
    ['Bucket', <Database key="" />, <PolicyBucketContext key="" bucketName={bucketName} />],
    ['Prefixes', <FolderTree key="" />, <PolicyPrefixContext key="" bucketName={bucketName} />],
    ['Validation', <ListChecks key="" />, <PolicyValidationSection key="" text={text} />],
    [
      'History',
      <History key="" />,
      <PolicySnapshotHistory key="" bucketName={bucketName} onRestore={onRestore} />,
    ],
  ];
  return (
    <div className="divide-y divide-line px-3 *:py-2.5">
      {sections.map(([title, icon, content]) => (
        <CollapsibleSection key={title} title={title} icon={icon} defaultOpen={title !== 'History'}>
          {content}
        </CollapsibleSection>
      ))}
    </div>
  );
}
