import type { ProfileKind, ProfileLink, ProfileStep } from './profileLink.ts';
import { inspectLink } from './profileSteps.ts';
import { type AwsSharedFiles, mergedProfile } from './sharedFiles.ts';

export interface ProfileInspection {
  profile: string;
  found: boolean;
  /** The kind of the first step. */
  kind: ProfileKind;
  /** From the profile itself to the one that has credentials. */
  steps: ProfileStep[];
  region?: string | undefined;
  caBundle?: string | undefined;
  usesMfa: boolean;
  /** What is wrong with it, in sentences for the user. */
  issues: string[];
}

type Files = Pick<AwsSharedFiles, 'config' | 'credentials'>;

const MAX_CHAIN_DEPTH = 10;

/** Explains how a profile gets its credentials, in the order of preference of the AWS clients. Never fails. */
export function inspectAwsProfile(files: Files, profile: string): ProfileInspection {
  const values = mergedProfile(files, profile);
  const steps: ProfileStep[] = [];
  const issues: string[] = [];
  const visited = new Set<string>();
  for (let name: string | undefined = profile; name !== undefined; ) {
    const link = visit(files, name, visited);
    visited.add(name);
    steps.push(...(link.steps ?? []));
    issues.push(...(link.issues ?? []));
    name = link.source;
  }
  return {
    profile,
    found: values !== undefined,
    kind: steps[0]?.kind ?? 'unresolvable',
    steps,
    region: values?.region,
    caBundle: values?.ca_bundle,
    usesMfa: steps.some(({ mfaSerial }) => mfaSerial),
    issues,
  };
}

function visit(files: Files, name: string, visited: ReadonlySet<string>): ProfileLink {
  const values = mergedProfile(files, name);
  const isFirst = visited.size === 0;
  if (!values) {
    const [previous] = [...visited].slice(-1);
    return {
      issues: [
        isFirst
          ? `Profile “${name}” is not defined in the AWS config or credentials file.`
          : `source_profile “${name}” referenced by “${previous}” does not exist.`,
      ],
    };
  }
  if (visited.has(name))
    return { issues: [`source_profile loop detected at “${name}”. The SDK refuses cyclic chains.`] };
  if (visited.size === MAX_CHAIN_DEPTH)
    return { issues: [`Role chain is deeper than ${MAX_CHAIN_DEPTH} hops.`] };
  return inspectLink(files, name, values, isFirst);
}
