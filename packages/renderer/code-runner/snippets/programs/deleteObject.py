s3_client = boto3.client('s3', region_name='<region>')

def delete_object(bucket_name, object_key):
    """Delete an object"""
    print(f"Starting delete_object for {bucket_name}/{object_key}")
    try:
        s3_client.delete_object(Bucket=bucket_name, Key=object_key)
        print(f"Deleted {bucket_name}/{object_key}")
    except ClientError as e:
        print(f"Error deleting object: {e}")
        raise

def delete_objects(bucket_name, object_keys):
    """Delete up to 1000 objects in one request"""
    print(f"Starting delete_objects for {len(object_keys)} objects in {bucket_name}")
    try:
        response = s3_client.delete_objects(
            Bucket=bucket_name,
            Delete={'Objects': [{'Key': key} for key in object_keys]}
        )
        errors = response.get('Errors', [])
        for error in errors:
            print(f"Failed to delete {error['Key']}: {error['Message']}")
        if errors:
            raise RuntimeError(f"{len(errors)} objects were not deleted")
        print(f"Deleted {len(object_keys)} objects")
        return response
    except ClientError as e:
        print(f"Error deleting objects: {e}")
        raise

# Usage
delete_object('<bucketName>', '<objectKey>')
