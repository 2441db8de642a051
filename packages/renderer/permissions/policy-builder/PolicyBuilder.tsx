import { Pencil, ScrollText } from 'lucide-react';
import { Fragment, useEffect, useRef, useState } from 'react';
import { AddButton, CardButton, SettingList } from '../../bucket-settings/index.ts';
import { bucketArn } from '../../text/s3Addresses.ts';
import {
  type PolicyStatement,
  policyTextWithStatements,
  statementsFromPolicyText,
} from './policyStatements.ts';
import { StatementCard } from './StatementCard.tsx';
import { StatementForm } from './StatementForm.tsx';

interface Props {
  bucketName: string;
  /** One that `canBuildPolicy`. */
  text: string;
  onChange: (text: string) => void;
  /** Told whether a form is open: what was typed there is not in the text yet. */
  onComposing: (isComposing: boolean) => void;
}

/** Composes a policy statement by statement. The text is the policy: nothing of it is kept elsewhere. */
export function PolicyBuilder({ bucketName, text, onChange, onComposing }: Props) {
  const statements = statementsFromPolicyText(text);
  const list = useRef<HTMLDivElement>(null);
  /** What the form is open for: a new statement, or one as it stands in the text. */
  const [opened, setOpened] = useState<'new' | { statement: string }>();
  // When the text was changed elsewhere, the statement may have moved or be gone.
  const edited =
    typeof opened === 'object'
      ? statements.findIndex((statement) => JSON.stringify(statement) === opened.statement)
      : -1;
  const isHeld = opened === 'new' || edited >= 0;
  useEffect(() => {
    onComposing(isHeld);
    return () => onComposing(false);
  }, [isHeld, onComposing]);

  const write = (changed: readonly PolicyStatement[]) => {
    onChange(policyTextWithStatements(text, changed));
    setOpened(undefined);
  };
  const remove = (index: number) => {
    write(statements.toSpliced(index, 1));
    // The button that had the focus is gone.
    list.current?.focus();
  };
  const form = { bucketArn: bucketArn(bucketName), onCancel: () => setOpened(undefined) };
  return (
    <SettingList
      ref={list}
      title="Statements"
      count={statements.length}
      icon={ScrollText}
      nothing='No statements yet. Click "Add Statement" to build your policy.'
      actions={
        <AddButton disabled={isHeld} onClick={() => setOpened('new')}>
          Add Statement
        </AddButton>
      }
      form={
        opened === 'new' && (
          <StatementForm {...form} onSubmit={(statement) => write([...statements, statement])} />
        )
      }
    >
      <ul className="grid gap-2">
        {statements.map((statement, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: statements have no names of their own
          <Fragment key={index}>
            <StatementCard
              statement={statement}
              shownActions={4}
              actions={
                <>
                  <CardButton
                    label="Edit statement"
                    disabled={isHeld}
                    onClick={() => setOpened({ statement: JSON.stringify(statement) })}
                  >
                    <Pencil aria-hidden />
                  </CardButton>
                  <CardButton label="Remove statement" disabled={isHeld} onClick={() => remove(index)} />
                </>
              }
            />
            {index === edited && (
              <li>
                <StatementForm
                  {...form}
                  edited={statement}
                  onSubmit={(changed) => write(statements.with(index, changed))}
                />
              </li>
            )}
          </Fragment>
        ))}
      </ul>
    </SettingList>
  );
}
