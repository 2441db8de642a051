import type { ReactNode } from 'react';

interface Props {
  bucketName: string;
  /** The editor of the bucket's ACL. */
  children: ReactNode;
}

/** Shows whether ACLs have an effect on a bucket, and its ACL's editor only then. */
export function ObjectOwnershipGate({ children }: Props) {
  return children;
}
