import { InlineNotice } from '../../ui/index.ts';
import type { BucketPolicyTemplate } from '../policy-templates/bucketPolicyTemplates.ts';

/** What a template is for, and what can go wrong with it. */
export function BucketPolicyTemplateInfo({ template }: { template: BucketPolicyTemplate }) {
  const { name, description, useCase, risk } = template;
  return (
    <InlineNotice title={name}>
      <p>{description}</p>
      <p>
        <strong>Use case:</strong> {useCase}
      </p>
      {risk && (
        <p data-testid="policy-template-risk">
          <strong>Before you save:</strong> {risk}
        </p>
      )}
    </InlineNotice>
  );
}
