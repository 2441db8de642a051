import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';

/** What a generated handler imports, each with the versions that it was written for. */
const nodeDependencies = {
  plain: { '@aws-sdk/client-s3': '^3', '@types/aws-lambda': '^8' },
  powertools: {
    '@aws-sdk/client-s3': '^3',
    '@aws-lambda-powertools/logger': '^2',
    '@aws-lambda-powertools/tracer': '^2',
    '@aws-lambda-powertools/metrics': '^2',
    '@types/aws-lambda': '^8',
  },
};
// Without its extra, Powertools lacks what it traces with.
const pythonDependencies = { plain: ['boto3'], powertools: ['boto3', 'aws-lambda-powertools[tracer]'] };

/** The packages of a generated handler, by name. */
export function defaultHandlerDependencies(runtime: string, enablePowertools = true): string[] {
  return isPythonRuntime(runtime)
    ? pythonDependencies[enablePowertools ? 'powertools' : 'plain']
    : Object.keys(nodePackages(enablePowertools));
}

/** The same for Node.js with their versions. */
export function nodePackages(enablePowertools = true): Record<string, string> {
  return nodeDependencies[enablePowertools ? 'powertools' : 'plain'];
}
