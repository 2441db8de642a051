import { useEffect, useRef } from 'react';
import { PolicyTextField } from '../../json-text/index.ts';
import { PolicyRiskNotice } from '../policy-checks/PolicyRiskNotice.tsx';
import type { BucketPolicyTemplate } from '../policy-templates/bucketPolicyTemplates.ts';
import { PolicyTemplateInfo } from '../policy-templates/PolicyTemplateInfo.tsx';
import type { usePolicyEditor } from './usePolicyEditor.ts';

interface Props {
  editor: ReturnType<typeof usePolicyEditor>;
  /** What the text was last made from. */
  template: BucketPolicyTemplate | undefined;
  onChange: (text: string) => void;
}

/** Edits the policy of a bucket as text, with all that there is to know about it. */
export function PolicyTextEditor({ editor, template, onChange }: Props) {
  const { text, hasPolicy, fault, isRefused } = editor;
  const field = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // What is wrong stands below the text.
    if (isRefused) field.current?.scrollIntoView({ block: 'end' });
  }, [isRefused]);
  return (
    <>
      {template && <PolicyTemplateInfo template={template} />}
      {/* The footer lies over the last lines. */}
      <div ref={field} className="flex grow scroll-mb-20 flex-col">
        <PolicyTextField
          label="Policy JSON"
          text={text}
          onChange={onChange}
          fault={fault}
          hasHeader={false}
          fills
        />
      </div>
      <PolicyRiskNotice text={text} />
      {!hasPolicy && !text && (
        <p className="text-muted">
          No policy exists for this bucket. Create one by entering a valid policy JSON above.
        </p>
      )}
    </>
  );
}
