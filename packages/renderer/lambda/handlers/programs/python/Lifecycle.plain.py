def lambda_handler(event: Dict[str, Any], context: Any) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info(f"Received S3 Lifecycle event with {len(records)} records")

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])

        if "Transition" in record["eventName"]:
            logger.info(f"Object transitioned: {bucket}/{key}")
            # Your own logic belongs here.
        elif "Delete" in record["eventName"]:
            logger.info(f"Object deleted by lifecycle: {bucket}/{key}")
            # Your own logic belongs here.

    return {"status": "success", "processed": len(records)}
