import { expose, fitWindow, values } from "./common.ts";

expose("dialog", ["answer", "choose", "listFolder", "createFolder"], { box: values.box });
if (values.fits) fitWindow();
