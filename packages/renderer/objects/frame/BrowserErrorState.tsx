import { visibleName } from '@corvane/bridge/visibleText.ts';
import { FailureState } from '../../failures/index.ts';
import { Button } from '../../ui/index.ts';
import { upLabel } from './upLabel.ts';

interface BrowserErrorStateProps {
  /** The folder's prefix; empty for the bucket's root. */
  path: string;
  error: Error & { code?: string | undefined };
  onRetry: () => void;
  /** Absent at the bucket's root. */
  onNavigateUp?: (() => void) | undefined;
  /** Explains why access was denied. */
  onDiagnose?: (() => void) | undefined;
}

/** Stands for a folder that could not be listed: says why, and leads on. */
export function BrowserErrorState({
  path,
  error,
  onRetry,
  onNavigateUp,
  onDiagnose,
}: BrowserErrorStateProps) {
  return (
    <FailureState
      title={
        <span className="whitespace-pre-wrap">Couldn’t load objects from {visibleName(path) || 'root'}</span>
      }
      error={error}
      permission="s3:ListBucket"
      onRetry={onRetry}
      className="py-16"
    >
      {onDiagnose && (
        <Button variant="outline" onClick={onDiagnose}>
          Explain this denial
        </Button>
      )}
      {onNavigateUp && (
        <Button variant="outline" onClick={onNavigateUp}>
          {upLabel(path)}
        </Button>
      )}
    </FailureState>
  );
}
