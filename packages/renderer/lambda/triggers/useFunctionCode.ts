import { useSettingChange } from '../../bucket-settings/index.ts';
import { useChange, useRead } from '../../requests/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { functionKey } from './useFunctionDetails.ts';

/** What the user makes of a function's only file. */
export interface EditedCode {
  code: string;
  /** The file as it was when the user began, and the revision of the function that had it. */
  original: string;
  revisionId: string | undefined;
}

export function useFunctionCode(functionArn: string) {
  const { region } = functionPlaceOf(functionArn);
  return useRead({
    key: [...functionKey(functionArn), 'code'],
    request: () => api.lambdaBuilderGetFunctionCode({ functionArn, region }),
    reason: 'No source files found in deployment package',
    staleTime: 0,
  });
}

/** Puts edited code in the place of what a function has. */
export function useCodeDeployment(functionArn: string, onDeployed: () => void) {
  const { region } = functionPlaceOf(functionArn);
  const update = useChange({
    request: (change: { code: string; revisionId: string | undefined }) =>
      api.lambdaBuilderUpdateFunctionCode({ functionName: functionArn, region, ...change }),
    reason: 'Failed to update function code',
    touches: () => [functionKey(functionArn)],
  });
  return useSettingChange(
    async (change: Parameters<typeof update>[0]) => {
      await update(change);
      onDeployed();
      return { title: 'Deployed', message: 'Function code updated successfully' };
    },
    { title: 'Deploy Failed', permission: 'lambda:UpdateFunctionCode' },
  );
}
