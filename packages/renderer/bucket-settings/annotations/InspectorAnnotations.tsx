import { useProviderCapabilities } from '../../connections/index.ts';
import { Section } from '../../ui/index.ts';
import { useSectionFold } from '../../window/index.ts';
import { AnnotationList } from './AnnotationList.tsx';
import { useObjectAnnotations } from './useAnnotations.ts';

interface Props {
  bucketName: string;
  objectKey: string;
  /** As S3 tells it, with its quotes; none until it is known. */
  objectETag: string | undefined;
  /** Opens Athena with this query. */
  onQuery: (query: string) => void;
}

/** The texts that S3 keeps beside an object. Compatible servers have none. Mount it anew for each object. */
export function InspectorAnnotations(props: Props) {
  const { isCompatible } = useProviderCapabilities();
  return isCompatible ? null : <ObjectAnnotations {...props} />;
}

function ObjectAnnotations({ bucketName, objectKey, objectETag, onQuery }: Props) {
  const fold = useSectionFold('Annotations');
  const list = useObjectAnnotations({ bucketName, key: objectKey }, fold.isOpen);
  return (
    <Section
      title="Annotations"
      count={list.isPending || list.isLoadingError ? undefined : list.data.annotations.length}
      {...fold}
    >
      <AnnotationList {...{ bucketName, objectKey, objectETag, list, onQuery }} />
    </Section>
  );
}
