s3_client = boto3.client('s3', region_name='<region>')

def delete_bucket(bucket_name):
    """Delete a bucket, which must be empty"""
    try:
        s3_client.delete_bucket(Bucket=bucket_name)
        print(f"Bucket '{bucket_name}' deleted successfully")
    except ClientError as e:
        if e.response['Error']['Code'] == 'BucketNotEmpty':
            print("Bucket is not empty. Delete all objects first.")
        else:
            print(f"Error deleting bucket: {e}")
        raise

def empty_bucket(bucket_name):
    """Delete up to 1000 objects of a bucket"""
    try:
        objects = s3_client.list_objects_v2(Bucket=bucket_name).get('Contents', [])
        for obj in objects:
            s3_client.delete_object(Bucket=bucket_name, Key=obj['Key'])
        print(f"Deleted {len(objects)} objects from bucket")
    except ClientError as e:
        print(f"Error emptying bucket: {e}")
        raise

# Usage
# empty_bucket('<bucketName>')  # Optional: empty bucket first
delete_bucket('<bucketName>')
