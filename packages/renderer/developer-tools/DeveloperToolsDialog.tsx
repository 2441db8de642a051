import { LambdaBuilderGuard } from '../lambda/index.ts';
import { TwoPaneCompareDialog } from '../two-panes/index.ts';
import type { ToolDialogProps } from '../window/index.ts';
import { DeveloperToolsLauncher } from './DeveloperToolsLauncher.tsx';
import { S3DiffToolDialog } from './diff/S3DiffToolDialog.tsx';
import { UriBuilderDialog } from './uri-builder/UriBuilderDialog.tsx';

/** The developer tool that the tab names, as in "uri" or "diff:bucket-diff"; without a tab, all of them to choose from. */
export function DeveloperToolsDialog(props: ToolDialogProps) {
  const { isOpen, onOpenChange, bucketName, objectKey, tab } = props;
  const shared = { open: isOpen, onOpenChange, bucketName };
  if (!tab) return <DeveloperToolsLauncher {...props} />;
  if (tab === 'dragdrop') return <TwoPaneCompareDialog {...shared} />;
  if (tab === 'lambda') return <LambdaBuilderGuard {...shared} />;
  if (tab === 'uri') return <UriBuilderDialog {...shared} objectKey={objectKey} />;
  return (
    <S3DiffToolDialog
      {...shared}
      objectKey={objectKey}
      initialTab={tab === 'diff:bucket-diff' ? 'bucket-diff' : 'object-diff'}
    />
  );
}
