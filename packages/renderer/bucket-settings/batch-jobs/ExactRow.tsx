import { ExactName, PropertyRow } from '../../ui/index.ts';

interface Props {
  label: string;
  /** As AWS has it, with names in it that others gave. */
  text: string | undefined;
  canCopy?: boolean;
}

/** A fact about a job that is shown letter by letter, such as an ARN. */
export function ExactRow({ label, text, canCopy = false }: Props) {
  return (
    <PropertyRow
      label={label}
      value={text && <ExactName name={text} />}
      copyable={canCopy ? text : undefined}
    />
  );
}
