import { useState } from 'react';
import { useStore } from 'zustand';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { useBucketRegion } from '../../hooks/useBucketRegion.ts';
import type { CliCommandTemplate, CliParameter, CliParameters } from '../commands/cliCommandTemplate.ts';
import { findCliTemplate } from '../commands/cliCommandTemplates.ts';

/** Where the user is in the object browser. */
export interface TerminalContext {
  contextBucket?: string | undefined;
  contextPrefix?: string | undefined;
}

/** Stands for the template of those who write their command themselves. */
export const customCommand = 'custom';

/**
 * The command that is being written, from a template or by hand. What is written by hand stays until a parameter, the
 * template or the user's place changes.
 */
export function useTerminalCommand(prefilled: string, { contextBucket, contextPrefix }: TerminalContext) {
  const selectedRegion = useStore(regionStore, ({ region }) => region);
  const [operation, setOperation] = useState(customCommand);
  const template = findCliTemplate(operation);

  const place = JSON.stringify([selectedRegion, contextBucket, contextPrefix]);
  const [typed, setTyped] = useState<{ place: string; parameters: CliParameters }>();
  const typedHere = typed?.place === place ? typed.parameters : {};
  const parameters: CliParameters = {
    ...(contextBucket && template?.requiredParams.includes('bucketName') && { bucketName: contextBucket }),
    ...(contextPrefix && template?.optionalParams?.includes('prefix') && { prefix: contextPrefix }),
    ...typedHere,
  };
  const bucketRegion = useRegionOfKnownBucket(template && parameters.bucketName);
  parameters.region ??= bucketRegion || selectedRegion;

  /** What the command was made from. */
  const source = JSON.stringify([operation, place, parameters]);
  const [written, setWritten] = useState({ source, command: prefilled });
  if (template && source !== written.source)
    setWritten({ source, command: fillCommandFromTemplate(template, parameters) });

  return {
    template,
    parameters,
    command: written.command,
    write: (command: string) => setWritten({ source, command }),
    chooseTemplate(chosen: string) {
      setOperation(chosen);
      if (chosen === customCommand) return;
      setTyped(undefined);
      setWritten({ ...written, source: '' });
    },
    setParameter: (name: CliParameter, value: string) =>
      setTyped({ place, parameters: { ...typedHere, [name]: value } }),
  };
}

/** Links work, and CloudWatch answers, in the bucket's own Region only. */
function useRegionOfKnownBucket(bucketName = ''): string | undefined {
  const isKnown = useStore(credentialsStore, ({ buckets }) => buckets.includes(bucketName));
  const reading = useBucketRegion(bucketName, { enabled: isKnown });
  return reading.isPending || reading.isLoadingError ? undefined : reading.data.region;
}

/** The template's command, or a comment that says what it lacks. */
function fillCommandFromTemplate(
  { template, requiredParams }: CliCommandTemplate,
  parameters: CliParameters,
): string {
  const missing = requiredParams.filter((name) => !parameters[name]);
  if (missing.length) return `# Fill in required parameters: ${missing.join(', ')}`;
  try {
    return template(parameters);
  } catch (error) {
    console.error('Error generating command:', error);
    // All of it on one line: the next would be a command.
    return `# Error generating command: ${(error as Error).message.replace(/\s+/g, ' ')}`;
  }
}
