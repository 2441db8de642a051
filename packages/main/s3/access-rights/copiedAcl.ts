import type { CopyObjectCommandInput, Grant, Owner, Permission } from '@aws-sdk/client-s3';
import { isPublicGroup, publicGroups } from '@corvane/bridge/permissions/acl.ts';

/** What gives a copy the rights that others have to its source. */
export type CopiedAcl = Pick<
  CopyObjectCommandInput,
  'ACL' | 'GrantFullControl' | 'GrantRead' | 'GrantReadACP' | 'GrantWriteACP'
>;

/** Whether a right is one of people that the owner does not know. */
export function isPublic({ Grantee }: Grant): boolean {
  return isPublicGroup(Grantee?.URI);
}

/** The shortest way to give the same rights to a copy: nothing where only the owner has any. */
export function toCopiedAcl(owner: Owner | undefined, given: Grant[]): CopiedAcl {
  // Some servers name nobody. The right to write to an object means nothing: that to its bucket counts.
  const grants = given.filter(
    ({ Grantee, Permission }) => (Grantee?.ID || Grantee?.URI) && Permission !== 'WRITE',
  );
  const others = grants.filter(
    ({ Grantee, Permission }) => Grantee?.ID !== owner?.ID || Permission !== 'FULL_CONTROL',
  );
  const [only] = others;
  if (!only) return {};
  if (others.length === 1 && grants.length === 2 && only.Permission === 'READ') {
    // Servers other than AWS may know no rights but these.
    if (only.Grantee?.URI === publicGroups.all) return { ACL: 'public-read' };
    if (only.Grantee?.URI === publicGroups.signedIn) return { ACL: 'authenticated-read' };
  }
  const granteesOf = (permission: Permission) =>
    grants
      .filter(({ Permission }) => Permission === permission)
      .map(({ Grantee }) => (Grantee?.URI ? `uri="${Grantee.URI}"` : `id="${Grantee?.ID}"`))
      .join(', ') || undefined;
  return {
    GrantFullControl: granteesOf('FULL_CONTROL'),
    GrantRead: granteesOf('READ'),
    GrantReadACP: granteesOf('READ_ACP'),
    GrantWriteACP: granteesOf('WRITE_ACP'),
  };
}
