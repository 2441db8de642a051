import { readAfterRefusal, replaceSeen, useSettingChange } from '../../bucket-settings/index.ts';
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

/** Why a package cannot be edited file by file. */
export const hasMoreFiles =
  'This package has dependencies or several files. Redeploy it from Lambda Builder so nothing is dropped.';

export function useFunctionCode(functionArn: string) {
  const { region } = functionPlaceOf(functionArn);
  return useRead({
    key: [...functionKey(functionArn), 'code'],
    request: () => api.lambdaBuilderGetFunctionCode({ functionArn, region }),
    reason: 'No source files found in deployment package',
    staleTime: 0,
  });
}

/** Puts edited code in the place of a function's only file. */
export function useCodeDeployment(
  functionArn: string,
  { refetch }: Pick<ReturnType<typeof useFunctionCode>, 'refetch'>,
  onDeployed: () => void,
) {
  const { region, name } = functionPlaceOf(functionArn);
  const update = useChange({
    request: (change: { code: string; revisionId: string | undefined }) =>
      api.lambdaBuilderUpdateFunctionCode({ functionName: functionArn, region, ...change }),
    reason: 'Failed to update function code',
    touches: () => [functionKey(functionArn)],
  });
  return useSettingChange(
    async ({ code, ...seen }: EditedCode) => {
      const isDeployed = await replaceSeen({
        name: `function ${name}`,
        seen,
        send: ({ revisionId }) => update({ code: code || seen.original, revisionId }),
        async readAgain() {
          const { files, singleFile, revisionId } = await readAfterRefusal(refetch);
          if (!singleFile)
            throw new Error(`Somebody else has changed this function meanwhile. ${hasMoreFiles}`);
          return { original: files[0]!.content, revisionId };
        },
        // Other changes of the function do not matter, such as of its memory.
        describe: ({ original }) => (original === seen.original ? undefined : original),
      });
      if (!isDeployed) return undefined;
      onDeployed();
      return { title: 'Deployed', message: 'Function code updated successfully' };
    },
    { title: 'Deploy Failed', permission: 'lambda:UpdateFunctionCode' },
  );
}
