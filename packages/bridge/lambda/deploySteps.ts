import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { Architecture } from './deployParams.ts';

interface RolePlace {
  roleName: string;
  region: string;
}

interface FunctionPlace {
  functionName: string;
  region: string;
}

/** What a deploy does, one step at a time. Nothing is reviewed, and nothing taken back when a step fails. */
export const deployStepRequests = {
  lambdaBuilderCreateExecutionRole: request<
    RolePlace & { bucketName: string; enableXray?: boolean | undefined },
    /** One that was there already is left as it is. */
    Answer<{ roleArn: string; reused: boolean }>
  >('lambdaBuilder:createExecutionRole', 'changes'),
  lambdaBuilderDeleteExecutionRole: request<RolePlace, Answer>(
    'lambdaBuilder:deleteExecutionRole',
    'changes',
  ),
  lambdaBuilderDeployFunction: request<
    FunctionPlace & {
      runtime: string;
      handler: string;
      roleArn: string;
      /** One of these two. */
      code?: string | undefined;
      codeZipBase64?: string | undefined;
      architecture?: Architecture | undefined;
      memorySize?: number | undefined;
      timeout?: number | undefined;
      description?: string | undefined;
      enableXray?: boolean | undefined;
      environment?: Record<string, string> | undefined;
    },
    Answer<{ functionArn: string; updated: boolean }>
  >('lambdaBuilder:deployFunction', 'changes'),
  lambdaBuilderDeleteFunction: request<FunctionPlace, Answer>('lambdaBuilder:deleteFunction', 'changes'),
  lambdaBuilderAddS3Permission: request<
    FunctionPlace & { bucketName: string; accountId: string },
    Answer<{ statementId: string }>
  >('lambdaBuilder:addS3Permission', 'changes'),
  lambdaBuilderRemoveS3Permission: request<FunctionPlace & { statementId: string }, Answer>(
    'lambdaBuilder:removeS3Permission',
    'changes',
  ),
};
