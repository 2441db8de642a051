import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ExactName, mergeClassNames } from '../../ui/index.ts';

interface Props {
  /** What S3 knows it by. */
  id?: string | undefined;
  displayName?: string | undefined;
  className?: string;
}

/** Whom an ACL names. The id is always there: another account may have the same name. */
export function AccountName({ id, displayName, className }: Props) {
  return (
    <div className={mergeClassNames('wrap-anywhere select-text', className)}>
      {displayName && displayName !== id && <div>{visibleName(displayName)}</div>}
      {id && <ExactName name={id} className="text-muted" />}
    </div>
  );
}
