/*
 * Hands the page its `box` at load, and fits the window only when `values.fits` is set.
 */
import { expose, fitWindow, values } from "./common.ts";

expose("dialog", { answer: true, choose: true, listFolder: true, createFolder: true }, { box: values.box });
if (values.fits) fitWindow();
