/** Where the program's source code can be read. Whoever builds a distribution sets it. */
export const SOURCE_CODE = "https://kelvra.example/source";

/** The editor asks for some address; variables are shared between the windows of this computer instead. */
export const CLOUD_HOST = "wss://cloud.invalid";
