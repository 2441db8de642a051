@logger.inject_lambda_context
@tracer.capture_lambda_handler
@metrics.log_metrics(capture_cold_start_metric=True)
def lambda_handler(event: Dict[str, Any], context: LambdaContext) -> Dict[str, Any]:
    records = event.get("Records", [])
    logger.info("Received S3 ObjectRemoved event", record_count=len(records))
    metrics.add_metric(name="ObjectsDeleted", unit=MetricUnit.Count, value=len(records))

    for record in records:
        bucket = record["s3"]["bucket"]["name"]
        key = urllib.parse.unquote_plus(record["s3"]["object"]["key"])
        logger.info(
            "Object deleted",
            bucket=bucket,
            key=key,
            event_type=record["eventName"],
            event_time=record["eventTime"],
            version_id=record["s3"]["object"].get("versionId"),
        )

        # Your own logic belongs here, for example:
        # - update records in a database
        # - tell somebody
        # - remove what belonged to the object
        # - keep a log for audits

    return {"status": "success", "processed": len(records)}
