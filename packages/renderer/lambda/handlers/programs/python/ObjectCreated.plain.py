def lambda_handler(event: Dict[str, Any], context: Any) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info(f"Received S3 ObjectCreated event with {len(records)} records")

    result = {"succeeded": 0, "failed": 0}
    for record in records:
        try:
            bucket = record["s3"]["bucket"]["name"]
            key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
            size = record["s3"]["object"].get("size", 0)
            logger.info(f"Processing object: {bucket}/{key} ({size} bytes)")

            response = s3_client.head_object(Bucket=bucket, Key=key)
            logger.info(f"Content-Type: {response.get('ContentType')}")

            # Your own logic belongs here. This reads a small object as text:
            # text = s3_client.get_object(Bucket=bucket, Key=key)["Body"].read().decode("utf-8")

            result["succeeded"] += 1
        except Exception as error:
            logger.error(f"Failed to process record: {error}")
            result["failed"] += 1

    logger.info(f"Processing complete: {result}")
    if result["failed"] > 0:
        raise RuntimeError(f"{result['failed']} records failed")
    return result
