import { parseNodeDependencies, parsePythonRequirements } from '@corvane/bridge/lambda/declaredPackages.ts';
import { isPythonRuntime } from '@corvane/bridge/lambda/runtimes.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { quoteLiteral } from '../../text/quoteLiteral.ts';
import { defaultHandlerDependencies, nodePackages } from '../handlers/handlerDependencies.ts';
import { stackClassName } from './cdkStack.ts';
import { executionRoleSummary } from './rolePolicy.ts';
import { esbuildTarget, type TemplateConfig } from './stackTemplate.ts';

/** What to do with each format, in each language. In place of `<name>` belongs what is the function's own. */
const guides: Record<string, string> = import.meta.glob('./setup/*.md', {
  eager: true,
  query: '?raw',
  import: 'default',
});

/** How to deploy an exported template with its handler, from an empty folder on; nothing for an unknown format. */
export function setupInstructionsFor(format: string, config: TemplateConfig): string {
  const { functionName, region = 'us-east-1', runtime, existingRoleArn } = config;
  const isPython = isPythonRuntime(runtime);
  const tool = format.split('-', 1)[0];
  const guide = guides[`./setup/${tool}.${isPython ? 'python' : 'node'}.md`];
  if (!guide) return '';
  const { packages, fault } = isPython ? requirementsOf(config) : packageJsonOf(config);
  const values: Record<string, string> = {
    packages,
    stackClass: stackClassName(functionName),
    region: quoteLiteral(region, 'typescript'),
    target: esbuildTarget(runtime),
    pythonVersion: runtime.replace('python', ''),
  };
  return [
    guide.replace(/<(\w+)>/g, (_, name: string) => values[name]!),
    ...(fault
      ? [`WARNING: The packages that you have added are missing above. ${visibleName(fault)}\n`]
      : []),
    ...(existingRoleArn ? [existingRoleNote(existingRoleArn, config)] : []),
  ].join('\n');
}

/** The handler's packages, and esbuild, which makes one program of them. */
function packageJsonOf({ enablePowertools, ownPackages = '' }: TemplateConfig): Packages {
  const standard = { ...nodePackages(enablePowertools), esbuild: '^0.28' };
  return withOwn((own) => {
    const dependencies = { ...standard, ...parseNodeDependencies(own) };
    return JSON.stringify({ name: 'handler', version: '1.0.0', private: true, dependencies }, null, 2);
  }, ownPackages);
}

function requirementsOf({ runtime, enablePowertools, ownPackages = '' }: TemplateConfig): Packages {
  const standard = defaultHandlerDependencies(runtime, enablePowertools);
  return withOwn((own) => [...standard, ...parsePythonRequirements(own)].join('\n'), ownPackages);
}

interface Packages {
  packages: string;
  /** Why the user's own are not among them. */
  fault?: string;
}

/** What the user is still typing must not take the handler and its template away. */
function withOwn(write: (own: string) => string, own: string): Packages {
  try {
    return { packages: write(own) };
  } catch (error) {
    return { packages: write(''), fault: (error as Error).message };
  }
}

const existingRoleNote = (arn: string, config: TemplateConfig) =>
  visibleName(
    `Execution role: this export uses the existing role ${arn}, and never creates, changes or deletes it. The CDK imports it as immutable, SAM and CloudFormation name its ARN. It must be in the account that you deploy to, trust lambda.amazonaws.com, and allow ${executionRoleSummary(config)}. AWS's own policy AWSLambdaBasicExecutionRole covers the logs${config.enableXray === false ? '' : ', and AWSXRayDaemonWriteAccess the traces'}. The stack still creates a small role for its notification provider.`,
  );
