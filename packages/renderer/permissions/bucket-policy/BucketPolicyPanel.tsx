/*
 * Puts the policy editor of the Inspector behind the reading of the policy, so the editor mounts
 * only with data to edit. PolicyReading passes the bucket name, the data and refetch on, and they
 * are spread into the editor unchanged. The layout button goes in as a child and lands beside the
 * template picker.
 */
import { Columns2 } from 'lucide-react';
import { Button, Tooltip, TooltipContent, TooltipTrigger } from '../../ui/index.ts';
import { inspectorStore } from '../../window/index.ts';
import { type AccessCardProps, fillsInspector } from '../inspector/cardProps.ts';
import { InspectorPolicyEditor } from './InspectorPolicyEditor.tsx';
import { PolicyReading } from './PolicyReading.tsx';

/** The policy of a bucket as text. */
export function BucketPolicyPanel({ bucketName, openFullEditor }: AccessCardProps) {
  // The click handler is taken from the store during render, without subscribing to it.
  return (
    <PolicyReading bucketName={bucketName} className={fillsInspector}>
      {(read) => (
        <InspectorPolicyEditor {...read} openFullEditor={openFullEditor}>
          <Tooltip>
            <TooltipTrigger asChild>
              <Button
                variant="ghost"
                size="sm"
                className="ml-auto"
                onClick={inspectorStore.getState().togglePolicyLayout}
              >
                <Columns2 aria-hidden />
                <span className="@max-2xs:sr-only">Side-by-side</span>
              </Button>
            </TooltipTrigger>
            <TooltipContent>Open the side-by-side editor with object/bucket properties</TooltipContent>
          </Tooltip>
        </InspectorPolicyEditor>
      )}
    </PolicyReading>
  );
}
