s3_client = boto3.client('s3', region_name='<region>')

def delete_bucket_policy(bucket_name):
    """Delete the policy of a bucket"""
    try:
        s3_client.delete_bucket_policy(Bucket=bucket_name)
        print(f"Bucket policy deleted successfully for {bucket_name}")
    except ClientError as e:
        if e.response['Error']['Code'] == 'NoSuchBucketPolicy':
            print("No policy exists for this bucket (already deleted)")
        else:
            print(f"Error deleting bucket policy: {e}")
            raise

# Usage
delete_bucket_policy('<bucketName>')
