/*
 * Derives a role's access level and extra actions from the JSON of its inline policy. Statements
 * are found by their Sid and others play no part, so the Sids here must match those that a
 * deployment writes.
 */
import {
  S3_BUCKET_ACTIONS,
  S3_READ_OBJECT_ACTIONS,
  S3_WRITE_OBJECT_ACTIONS,
} from '@corvane/bridge/lambda/policy/actions.ts';
import { statementsOf } from '@corvane/bridge/lambda/policy/executionRole.ts';
import type { RoleRights } from '@corvane/bridge/lambda/redeploy.ts';

interface Statement {
  Sid?: string;
  Action?: string | string[];
}

/** Reads back what the user has chosen for a role, from the policy that a deployment has made of it. */
export function rightsOfPolicy(policy: string): RoleRights {
  const statements = statementsOf<Statement>(policy);
  const actionsOf = (...sids: string[]) =>
    statements.flatMap(({ Sid = '', Action = [] }) => (sids.includes(Sid) ? Action : []));
  const objectActions = actionsOf('S3ObjectAccess');
  // Write access takes the full set of write actions. With just some of them the level is read,
  // and those few come back as extra actions.
  const mayWrite = S3_WRITE_OBJECT_ACTIONS.every((action) => objectActions.includes(action));
  const usual = [
    ...S3_READ_OBJECT_ACTIONS,
    ...S3_BUCKET_ACTIONS,
    ...(mayWrite ? S3_WRITE_OBJECT_ACTIONS : []),
  ];
  const all = [...objectActions, ...actionsOf('S3BucketAccess', 'AdditionalAccess')];
  return {
    accessLevel: mayWrite ? 'read-write' : 'read',
    extraActions: all.filter((action) => !usual.includes(action)),
  };
}
