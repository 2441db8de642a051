import { CollapsibleSection, InlineNotice } from '../../ui/index.ts';
import { ToolItems } from '../../window/index.ts';
import type { Mismatch } from './restoreForm.ts';

interface Props {
  mismatch: Mismatch;
  bucketName: string;
}

/** Says what S3 will refuse of the chosen objects, and names them where it is not all. */
export function MismatchNotice({ mismatch: { title, text, items, isPartial }, bucketName }: Props) {
  return (
    <InlineNotice variant="warning" title={title} className="mt-2.5">
      {text}
      {isPartial && (
        <>
          {' You can try these again afterwards.'}
          <CollapsibleSection title="Which ones" className="mt-1">
            <div className="text-ink">
              <ToolItems label="To be refused" bucketName={bucketName} items={items} />
            </div>
          </CollapsibleSection>
        </>
      )}
    </InlineNotice>
  );
}
