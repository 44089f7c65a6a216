/*
 * Supplies the Arabic wording for the application's own prompts, dialogs and windows as one flat
 * table from text id to string. It holds no logic: whoever shows a text picks it by id and puts
 * values in place of the names in braces. Those names, such as {name} or {latest}, are therefore
 * part of the contract with the code and stay in Latin letters, spelled as in the other languages.
 * One entry is no wording at all: direction tells that this language runs from right to left.
 */
import type { TextId } from "./index.ts";

/**
 * Strings are stored in reading order, but an editor may show braces, Latin names and full stops
 * in other places, as in the entry that ends with userstyle.css; go by the order of the
 * characters, not by their look. Placeholders are matched by name, not by position: with latest
 * 2.1 and current 2.0, update.message mentions 2.1 first and update.message-unsafe mentions 2.0
 * first. The help text for a distribution uses {distribution} twice, and both need filling. The
 * file names userscript.js and userstyle.css are real names and must not be translated.
 */
export const ar: Record<TextId, string> = {
  direction: "rtl",

  "prompt.ok": "موافق",
  "prompt.cancel": "إلغاء",

  "unload.message": "هل تريد حقًا الخروج؟",
  "unload.detail": "ستضيع التغييرات غير المحفوظة.",
  "unload.stay": "البقاء",
  "unload.leave": "المغادرة",

  "in-app-about.desktop-settings": "إعدادات سطح المكتب",
  "in-app-about.privacy": "سياسة الخصوصية",
  "in-app-about.about": "حول",
  "in-app-about.source-code": "الشفرة المصدرية",

  "files.svg": "صورة SVG",
  "files.png": "صورة PNG",
  "files.wav": "صوت WAV",
  "files.sprite3": "كائن Zorbel 3",
  "files.txt": "مستند نصي",
  "files.webm": "فيديو WebM",
  "files.zip": "ملف Zip",
  "files.html": "مستند HTML",

  "file-dialog.project": "مشروع Zorbel 3",
  "file-dialog.refused": "لا يمكن حفظ المشاريع في هذا المجلد لأن التحديثات تفرغه. اختر مجلدًا آخر.",
  "file-dialog.replace": "يوجد ملف باسم {name} بالفعل. هل تريد استبداله؟",
  "file-dialog.replace-detail": "سيضيع محتواه.",
  "file-dialog.replace-button": "استبدال",
  "file-dialog.write-failed": "تعذر حفظ الملف.",
  "file-dialog.name": "الاسم",
  "file-dialog.save": "حفظ",
  "file-dialog.new-folder": "مجلد جديد",
  "file-dialog.folder-name": "اسم المجلد الجديد",
  "file-dialog.create": "إنشاء",
  "file-dialog.empty": "لا توجد ملفات من هذا النوع هنا",
  "file-dialog.unreadable": "لا يمكن فتح هذا المجلد",

  "permission.audio-denied": "الميكروفون محظور",
  "permission.audio-denied-description":
    "لا يسمح النظام لهذا التطبيق باستخدام الميكروفون. اسمح به في إعدادات النظام ثم حاول مرة أخرى.",
  "permission.video-denied": "الكاميرا محظورة",
  "permission.video-denied-description":
    "لا يسمح النظام لهذا التطبيق باستخدام الكاميرا. اسمح به في إعدادات النظام ثم حاول مرة أخرى.",
  "permission.macos-help": "في macOS: إعدادات النظام، الخصوصية والأمن، ثم الميكروفون أو الكاميرا.",

  "addon-settings.title": "إعدادات الإضافات",
  "packager.loading-preview": "جارٍ التحميل...",

  "about.title": "حول",
  "about.description": "اصنع ألعابًا وقصصًا ورسومًا متحركة من اللبنات.",
  "about.version": "الإصدار",
  "about.distribution": "التوزيعة",
  "about.platform": "النظام",
  "about.browser": "محرك العرض",

  "desktop-settings.title": "إعدادات سطح المكتب",
  "desktop-settings.updates": "أخبرني عن",
  "desktop-settings.updates-stable": "الإصدارات الجديدة",
  "desktop-settings.updates-unstable": "الإصدارات الجديدة والتجريبية",
  "desktop-settings.updates-security": "تحديثات الأمان فقط",
  "desktop-settings.updates-never": "لا تحديثات",
  "desktop-settings.graphics-acceleration": "تسريع الرسوميات",
  "desktop-settings.graphics-acceleration-help":
    "أوقفه إذا كانت المنصة تومض أو تبقى فارغة. ستعمل المشاريع عندئذ ببطء أكبر.",
  "desktop-settings.restart-help": "يسري هذا عند التشغيل التالي.",
  "desktop-settings.restart": "أعد التشغيل الآن",
  "desktop-settings.data-folder": "افتح مجلد البيانات",
  "desktop-settings.data-folder-help": "الإعدادات والسجلات وملفاك userscript.js و userstyle.css.",

  "file-access.title": "تعذرت قراءة الملف",
  "file-access.message": "لا يسمح النظام لهذا التطبيق بقراءة:",
  "file-access.help":
    "انقل الملف إلى مجلد خاص بك، مثل المستندات، أو اسمح بالوصول في إعدادات النظام، ثم افتحه مرة أخرى.",
  "file-access.help-distribution":
    "جاء هذا التطبيق عبر {distribution}، مما يحد من المجلدات التي يمكنه قراءتها. اسمح بمجلدات أخرى في إعدادات {distribution}.",

  "migrate.title": "لحظة من فضلك",
  "migrate.message": "يجري تجهيز بياناتك لهذا الإصدار. يُرجى إبقاء هذه النافذة مفتوحة.",

  "privacy.title": "سياسة الخصوصية",
  "privacy.summary": "تبقى مشاريعك على هذا الحاسوب. لا يجمع التطبيق بيانات الاستخدام.",
  "privacy.projects": "المشاريع",
  "privacy.projects-text":
    "تُحفظ المشاريع والمظاهر والتسجيلات حيث تحفظها أنت فقط. وتبقى نقاط الاستعادة والحقيبة والإعدادات في مجلد بيانات هذا التطبيق.",
  "privacy.network": "الاتصالات",
  "privacy.network-text":
    "يتصل التطبيق بالإنترنت فقط لما تستخدمه: المشاريع التي تفتحها من عنوان، والإضافات ومعارضها، والخدمات التي يتصل بها مشروع أو إضافة. ترى هذه الخدمات عنوانك على الإنترنت.",
  "privacy.updates": "التحديثات",
  "privacy.updates-text": "إذا كانت إشعارات التحديث مفعلة، تُجلب قائمة بالإصدارات عند كل تشغيل. لا يُرسل معها شيء عنك.",

  "security-prompt.title": "هل تسمح بهذا؟",
  "security-prompt.read-clipboard":
    "يريد المشروع قراءة الحافظة: آخر ما نسخته في أي برنامج. اسمح بذلك فقط إذا كنت تثق بالمشروع.",
  "security-prompt.notifications": "يريد المشروع عرض إشعارات على سطح مكتبك.",
  "security-prompt.until": "تسري الإجابة حتى تغلق التطبيق.",
  "security-prompt.allow": "السماح",
  "security-prompt.deny": "عدم السماح",

  "update.title": "يتوفر إصدار جديد",
  "update.title-unsafe": "يُرجى التحديث الآن",
  "update.message": "يمكن تنزيل الإصدار {latest}. لديك الإصدار {current}.",
  "update.message-unsafe": "في الإصدار {current} مشكلة أمنية معروفة. يصلحها الإصدار {latest}.",
  "update.download": "تنزيل",
  "update.ignore": "تخطي هذا الإصدار",
  "update.later": "لاحقًا",
};
