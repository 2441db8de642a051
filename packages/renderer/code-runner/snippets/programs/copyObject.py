s3_client = boto3.client('s3', region_name='<region>')

def copy_object(source_bucket, source_key, dest_bucket, dest_key):
    """Copy an object"""
    try:
        s3_client.copy_object(
            Bucket=dest_bucket,
            Key=dest_key,
            CopySource={'Bucket': source_bucket, 'Key': source_key}
        )
        print(f"Copied {source_bucket}/{source_key} to {dest_bucket}/{dest_key}")
    except ClientError as e:
        print(f"Error copying object: {e}")
        raise

# Usage
copy_object('<sourceBucket>', '<sourceKey>', '<destBucket>', '<destKey>')
