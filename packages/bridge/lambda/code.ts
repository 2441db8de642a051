import type { CodeDiagnostic } from '../code-runner/codeDiagnostic.ts';
import { request } from '../declare.ts';
import type { Failure } from '../failure.ts';
import type { SimulationRequest, SimulationResult } from './simulation.ts';

/** Trying out a handler before it goes to AWS. */
export const codeRequests = {
  lambdaBuilderCheckCode: request<
    { runtime: string; code: string },
    { success: true; diagnostics: CodeDiagnostic[] } | Failure
  >('lambdaBuilder:checkCode', 'reads'),
  /** Looks whether a file can be a package of a function. */
  lambdaBuilderValidateCodePackage: request<
    { codeZipBase64: string },
    { success: true; sizeBytes: number; sizeMB: string } | Failure
  >('lambdaBuilder:validateCodePackage', 'reads'),
  lambdaBuilderSimulate: request<SimulationRequest, SimulationResult>('lambdaBuilder:simulate', 'reads'),
};
