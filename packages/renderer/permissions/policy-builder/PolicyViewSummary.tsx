import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Section } from '../../ui/index.ts';
import { statementsFromPolicyText } from './policyStatements.ts';
import { StatementCard } from './StatementCard.tsx';

/** The statements of a policy to read; nothing of a text that is none. */
export function PolicyViewSummary({ text }: { text: string }) {
  const statements = statementsFromPolicyText(text);
  if (!statements.length) return null;
  return (
    <Section title={pluralizeCount(statements.length, 'Statement')}>
      <ul className="grid gap-2 pt-1">
        {statements.map((statement, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: statements have no names of their own
          <StatementCard key={index} statement={statement} shownActions={5} />
        ))}
      </ul>
    </Section>
  );
}
