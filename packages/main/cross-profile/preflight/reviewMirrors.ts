/*
 * Checks a successful preflight against the mirrors at the destination and answers an extended
 * copy of its result. The transfer is validated again and goes to checkMirrors, whose warning is
 * appended, while anything thrown on the way becomes a failed check.
 */
import type { CrossProfilePreflightResult } from '@corvane/bridge/cross-profile/preflight.ts';
import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { AccountClients } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { KnowsMirrors } from '../../s3/places/mirrors.ts';
import { checkMirrors } from '../request/mirrored.ts';
import { requireTransfer } from '../request/transferRules.ts';

/** Adds to what a preflight has found whether a mirror would delete what arrives. A move cannot begin then. Never fails. */
export async function reviewMirrors(
  accounts: AccountClients,
  mirrors: KnowsMirrors,
  { destination, ...request }: CrossProfileTransferRequest,
  found: CrossProfilePreflightResult,
): Promise<CrossProfilePreflightResult> {
  if (!found.success) return found;
  // The prefix that the preflight settled on goes before the requested one, so the mirrors are
  // compared with the place where objects will really arrive.
  const { destinationPrefix: prefix = destination.prefix } = found;
  try {
    const transfer = requireTransfer({ ...request, destination: { ...destination, prefix } });
    const warning = await checkMirrors(accounts, mirrors, transfer);
    return warning ? { ...found, warnings: [...found.warnings, warning] } : found;
  } catch (error) {
    // A mirror that forbids a move ends here, and so does a listing that fails: both turn success
    // into false.
    const detail = messageOf(error);
    const check = { id: 'mirrors', label: 'Mirrors at the destination', status: 'fail', detail } as const;
    return { ...found, success: false, error: detail, checks: [...found.checks, check] };
  }
}
