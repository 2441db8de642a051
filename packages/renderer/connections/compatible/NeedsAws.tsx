import type { ReactNode } from 'react';
import { Button, PageState } from '../../ui/index.ts';
import { requestProfileAuthentication } from '../signInRequests.ts';

interface Props {
  /** What cannot be had here, as in "Storage Lens". */
  feature: string;
  /** Why it cannot. */
  description: string;
  icon?: ReactNode;
  className?: string;
}

/** Stands in place of what only AWS has while the user is connected to a server of another kind. */
export function NeedsAws({ feature, ...rest }: Props) {
  return (
    <PageState
      variant="empty"
      title={`${feature} needs AWS`}
      action={<Button onClick={() => requestProfileAuthentication('accessKey')}>Sign in to AWS</Button>}
      {...rest}
    />
  );
}
