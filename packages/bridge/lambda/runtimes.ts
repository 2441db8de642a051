/** What a function can run on, newest first within each language, and what Lambda calls there unless it is told otherwise. */
export const LAMBDA_RUNTIMES = [
  {
    runtime: 'nodejs24.x',
    label: 'Node.js 24.x',
    description: 'Latest supported Lambda Node.js runtime',
    handler: 'index.handler',
  },
  {
    runtime: 'nodejs22.x',
    label: 'Node.js 22.x',
    description: 'Previous Node.js LTS runtime with AWS SDK v3',
    handler: 'index.handler',
  },
  {
    runtime: 'nodejs20.x',
    label: 'Node.js 20.x',
    description: 'Legacy runtime retained for existing projects',
    handler: 'index.handler',
  },
  {
    runtime: 'python3.14',
    label: 'Python 3.14',
    description: 'Latest supported Lambda Python runtime',
    handler: 'handler.lambda_handler',
  },
  {
    runtime: 'python3.12',
    label: 'Python 3.12',
    description: 'Legacy runtime retained for existing projects',
    handler: 'handler.lambda_handler',
  },
] as const;

export const isNodeRuntime = (runtime: string) => runtime.startsWith('nodejs');
export const isPythonRuntime = (runtime: string) => runtime.startsWith('python');
