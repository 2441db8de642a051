import { visibleName } from '@corvane/bridge/visibleText.ts';
import { ExactName } from '../../ui/index.ts';

interface Props {
  /** What S3 knows it by. */
  id?: string | undefined;
  displayName?: string | undefined;
}

/** Whom an ACL names. The id is always there: another account may have the same name. */
export function AccountName({ id, displayName }: Props) {
  return (
    <div className="wrap-anywhere select-text">
      {displayName && displayName !== id && <div>{visibleName(displayName)}</div>}
      {id && <ExactName name={id} className="text-muted" />}
    </div>
  );
}
