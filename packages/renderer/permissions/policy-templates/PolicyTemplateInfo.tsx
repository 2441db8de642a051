interface Props {
  template: { name: string; description: string; useCase: string; risk?: string };
}

/** What a template is for, and what can go wrong with it: in few lines, as the policy stands below. */
export function PolicyTemplateInfo({ template }: Props) {
  const { name, description, useCase, risk } = template;
  return (
    <div role="status" className="select-text text-muted [&_strong]:font-medium [&_strong]:text-ink">
      <p>
        <strong>{name}:</strong> {description} <strong>Use case:</strong> {useCase}
      </p>
      {risk && (
        <p data-testid="policy-template-risk">
          <strong>Before you save:</strong> {risk}
        </p>
      )}
    </div>
  );
}
