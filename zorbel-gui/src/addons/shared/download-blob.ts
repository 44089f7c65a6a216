export { downloadBlob as addonDownloadBlob } from "../../lib/download-blob.ts";
