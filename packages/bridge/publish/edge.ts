import { ask, request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/**
 * What CloudFront has written down of one request, by its own names for the fields. Of query strings and cookies it only says whether
 * there were any: "…", or "-" for none.
 */
export type DeliveryLogRow = Partial<Record<(typeof logFields)[number], string>>;

export const logFields = [
  'date',
  'time',
  'x-edge-location',
  'sc-status',
  'cs-method',
  'cs-uri-stem',
  'cs-uri-query',
  'cs(Cookie)',
  'x-edge-result-type',
  'x-edge-detailed-result-type',
] as const;

export interface ListedFunction {
  name: string;
  comment: string;
  /** Whether visitors meet it, maybe in an earlier version. */
  isPublished: boolean;
}

export interface EdgeFunction {
  name: string;
  /** As it was last saved, which the ETag names. */
  code: string;
  eTag: string;
  /** What visitors meet; none before it is first published. */
  published: string | undefined;
  usedBy: { distributionId: string; domainName: string }[];
}

export interface FunctionTest {
  /** What it makes of the request, as JSON. */
  output: string;
  logs: string[];
  /** Percents of the time that it may take. */
  utilization: number;
}

export interface KeyGroup {
  id: string;
  name: string;
  /** The ids of its public keys. */
  keys: string[];
}

interface SigningWish {
  distributionId: string;
  /** A file, or a folder with "*" at its end. */
  path: string;
  /** ISO text. */
  until: string;
  /** As the user has chosen it. */
  keyFile: string;
}

/** What lets somebody in until then. Whoever has it can pass it on. */
export type SignedDelivery =
  | {
      isNeeded: true;
      link: string;
      /** For the distribution's own domain names: each with its value. */
      cookies: Record<string, string>;
    }
  /** Anybody gets in: the distribution asks for no signature there. */
  | { isNeeded: false; link: string };

/** CloudFront's functions, signed addresses and logs. */
export const edgeRequests = {
  zavuEdgeListFunctions: ask<Answer<{ functions: ListedFunction[] }>>('zavu:edge:listFunctions', 'reads'),
  zavuEdgeGetFunction: request<{ name: string }, Answer<EdgeFunction>>('zavu:edge:getFunction', 'reads'),
  /** Lets CloudFront run what is saved, for a visitor of this path. Visitors meet nothing of it. */
  zavuEdgeTestFunction: request<{ name: string; eTag: string; path: string }, Answer<FunctionTest>>(
    'zavu:edge:testFunction',
    'reads',
  ),
  /** Saves other code. Visitors go on with what was published. */
  zavuEdgeUpdateFunction: request<
    { name: string; eTag: string; code: string; confirm: boolean },
    Answer<{ eTag: string }>
  >('zavu:edge:updateFunction', 'checked'),
  /** Lets visitors meet what is saved, if it has passed a test: "NotTested". */
  zavuEdgePublishFunction: request<{ name: string; eTag: string; confirm: boolean }, Answer>(
    'zavu:edge:publishFunction',
    'checked',
  ),
  /** The keys that distributions can trust. */
  zavuEdgeListKeyGroups: ask<Answer<{ keyGroups: KeyGroup[] }>>('zavu:edge:listKeyGroups', 'reads'),
  /** Lets the user choose the file of a private key. The window never gets what is in it. */
  zavuDeliveryChoosePrivateKey: ask<Answer<{ file: string | undefined }>>(
    'zavu:delivery:choosePrivateKey',
    'reads',
  ),
  zavuDeliverySign: request<SigningWish, Answer<SignedDelivery>>('zavu:delivery:sign', 'reads'),
  /** The newest first, of the last 24 hours. */
  zavuDeliveryFetchLogs: request<
    { distributionId: string },
    Answer<{ isLogged: boolean; rows: DeliveryLogRow[] }>
  >('zavu:delivery:fetchLogs', 'reads'),
};
