import { visibleText } from '@corvane/bridge/visibleText.ts';
import type { ReactNode } from 'react';
import { Button, PageState } from '../ui/index.ts';
import { adviceFor } from './adviceFor.ts';
import { missingPermission } from './missingPermission.ts';
import { problemOf } from './problemOf.ts';
import { reasonOf } from './reasonOf.ts';
import { remedyFor } from './remedyFor.ts';

interface Props {
  title: ReactNode;
  error: Error & { code?: string | undefined };
  /** What the request needs, as in "s3:ListBucket", where the error names nothing else. */
  permission?: string | undefined;
  /** The server is known to lack it, whatever it says. */
  isUnsupported?: boolean;
  onRetry: () => void;
  isRetrying?: boolean;
  /** More buttons. */
  children?: ReactNode;
  className?: string;
}

/** Fills the place of what could not be read: says why, and leads on. */
export function FailureState({
  title,
  error,
  permission,
  isUnsupported = false,
  onRetry,
  isRetrying = false,
  children,
  className,
}: Props) {
  const problem = isUnsupported ? 'unsupported' : problemOf(error);
  const remedy = remedyFor(problem);
  return (
    <PageState
      variant={problem === 'permission' ? 'permission' : 'error'}
      role="alert"
      title={title}
      description={
        <>
          {adviceFor(problem, missingPermission(error.message, permission)) ??
            'The reason is below. Trying again may help.'}
          <span className="wrap-anywhere mt-2 block text-xs">{visibleText(reasonOf(error))}</span>
        </>
      }
      action={
        <>
          {remedy?.isBest && <Button onClick={remedy.run}>{remedy.label}</Button>}
          <Button variant={remedy?.isBest ? 'outline' : 'default'} loading={isRetrying} onClick={onRetry}>
            Try again
          </Button>
          {remedy && !remedy.isBest && (
            <Button variant="outline" onClick={remedy.run}>
              {remedy.label}
            </Button>
          )}
          {children}
        </>
      }
      className={className}
    />
  );
}
