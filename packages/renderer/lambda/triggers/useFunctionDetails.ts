import { useRead } from '../../requests/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';

/** Whatever is read of a function begins its key like this, so that a change of it has all of that read again. */
export const functionKey = (functionArn: string) => ['function', functionArn];

export function useFunctionDetails(functionArn: string) {
  const { region } = functionPlaceOf(functionArn);
  return useRead({
    key: [...functionKey(functionArn), 'details'],
    request: () => api.lambdaBuilderGetFunctionDetails({ functionArn, region }),
    reason: 'Failed to get function details',
    staleTime: 0,
  });
}
