/*
 * Lays out the reference panel and the policy editor side by side, or one above the other when the
 * container is narrower than 400px. Both halves work on the same bucket: `Context` reads the
 * policy and passes its text to the panel, while `PolicyReading` gives the editor what it needs
 * once there is a reading. A snapshot restored in the panel reaches the editor through the text
 * held by `usePolicyText`. The share of the width lives in `inspectorStore`, which the separator
 * writes and the grid reads.
 */
import { Rows2, X } from 'lucide-react';
import type { CSSProperties } from 'react';
import { useStore } from 'zustand';
import { prettyJson } from '../../json-text/index.ts';
import {
  Button,
  IconButton,
  ItemName,
  SplitSeparator,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
  useToast,
} from '../../ui/index.ts';
import {
  inspectorStore,
  POLICY_WORKSPACE_RATIO_MAX,
  POLICY_WORKSPACE_RATIO_MIN,
} from '../../window/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { InspectorPolicyEditor } from '../bucket-policy/InspectorPolicyEditor.tsx';
import { PolicyReading } from '../bucket-policy/PolicyReading.tsx';
import { useGetBucketPolicy } from '../bucket-policy/useGetBucketPolicy.ts';
import { usePolicyText } from '../bucket-policy/usePolicyEditor.ts';
import { type AccessCardProps, fillsInspector } from '../inspector/cardProps.ts';
import { PolicyContextPanel } from './context/PolicyContextPanel.tsx';

interface Props extends AccessCardProps {
  onClose: () => void;
}

/** A bucket's policy, with all that one needs to know while writing it. */
export function PolicyWorkspace({ bucketName, onClose, openFullEditor }: Props) {
  // A fraction of the width, written into the `--context` property as a percentage: 0.38 becomes
  // `38.00%`. The stacked layout ignores it and keeps its fixed 35 to 65 rows.
  const ratio = useStore(inspectorStore, ({ policyWorkspaceRatio }) => policyWorkspaceRatio);
  const { setPolicyWorkspaceRatio, togglePolicyLayout } = inspectorStore.getState();
  // Both halves have the bucket's name as their `key`, so another bucket mounts them anew and no
  // local state of the former one is carried over.
  return (
    <>
      <header className="@container box-content flex h-12 shrink-0 items-center gap-2 border-line border-b px-4">
        <h2 className="shrink-0 font-semibold">Bucket Policy</h2>
        <div className="min-w-0 flex-1 text-muted @max-[18rem]:invisible">
          <ItemName name={bucketName} />
        </div>
        <Tooltip>
          <TooltipTrigger asChild>
            <Button variant="ghost" size="sm" onClick={togglePolicyLayout}>
              <Rows2 aria-hidden />
              <span className="@max-[18rem]:sr-only">Stack view</span>
            </Button>
          </TooltipTrigger>
          <TooltipContent>Return to stacked Inspector layout</TooltipContent>
        </Tooltip>
        <IconButton label="Close inspector" compact className="-mr-1.5 text-muted" onClick={onClose}>
          <X aria-hidden />
        </IconButton>
      </header>
      <div className="@container min-h-0 flex-1">
        <div
          style={{ '--context': `${(ratio * 100).toFixed(2)}%` } as CSSProperties}
          className="grid h-full grid-cols-1 grid-rows-[35%_65%] @min-[400px]:grid-cols-[var(--context)_auto_minmax(0,1fr)] @min-[400px]:grid-rows-1 [&>[role=separator]]:hidden @min-[400px]:[&>[role=separator]]:block"
        >
          <Context key={bucketName} bucketName={bucketName} />
          <SplitSeparator
            orientation="vertical"
            ratio={ratio}
            bounds={[POLICY_WORKSPACE_RATIO_MIN, POLICY_WORKSPACE_RATIO_MAX]}
            step={0.04}
            label="Resize context panel vs. policy editor"
            onRatio={setPolicyWorkspaceRatio}
          />
          <div className="overflow-y-auto p-4">
            <PolicyReading key={bucketName} bucketName={bucketName} className={fillsInspector}>
              {(read) => <InspectorPolicyEditor {...read} openFullEditor={openFullEditor} />}
            </PolicyReading>
          </div>
        </div>
      </div>
    </>
  );
}

function Context({ bucketName }: { bucketName: string }) {
  const reading = useGetBucketPolicy(bucketName);
  // A failed refetch still leaves the earlier data, and that counts as read. Only a first load
  // that is pending or has failed does not.
  const isRead = !reading.isPending && !reading.isLoadingError;
  // Hooks must run on each render, so before the policy was read this one gets a null policy to
  // work with. Its value is then held back from the panel, which would otherwise take "not read
  // yet" for "has no policy".
  const policy = usePolicyText({
    bucketName,
    data: isRead ? reading.data : { policy: null },
    refetch: reading.refetch,
  });
  const isReadOnly = useReadOnlyProfileGuard();
  const { push } = useToast();
  // Changes the editor's text and nothing on the server; the user still has to save. The snapshot
  // is laid out first, so `{"Version":"old"}` arrives as three lines with an indent of two spaces.
  const restore = (text: string) => {
    policy.change(prettyJson(text));
    push({
      variant: 'info',
      title: 'Snapshot loaded',
      message: 'Editor updated with the saved snapshot. Save to apply.',
    });
  };
  // The two conditions differ on purpose: with a read-only profile the text is still validated,
  // but restoring is withheld, since it would start an edit.
  return (
    <div className="@min-[400px]:border-b-0 overflow-y-auto border-line border-b">
      <PolicyContextPanel
        bucketName={bucketName}
        text={isRead ? policy.value : undefined}
        onRestore={isRead && !isReadOnly ? restore : undefined}
      />
    </div>
  );
}
