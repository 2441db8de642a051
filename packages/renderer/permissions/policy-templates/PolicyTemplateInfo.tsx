import { InlineNotice } from '../../ui/index.ts';

interface Props {
  template: { name: string; description: string; useCase: string; risk?: string };
}

/** What a template is for, and what can go wrong with it. */
export function PolicyTemplateInfo({ template }: Props) {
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
