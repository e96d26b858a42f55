#include "setup/prompt/prompt_texts.h"

#include <algorithm>

#include "platform/base/locale.h"
#include "platform/base/text.h"

namespace tovan::tennow {
namespace {

struct Language {
    std::u16string_view code;
    WORD id;
    UINT codePage;
};

constexpr Language kLanguages[] = {
    {u"ENU", 0x0409, 1252}, {u"FRA", 0x040C, 1252}, {u"DEU", 0x0407, 1252}, {u"ITA", 0x0410, 1252},
    {u"ESP", 0x040A, 1252}, {u"NLD", 0x0413, 1252}, {u"PTB", 0x0416, 1252}, {u"PTG", 0x0816, 1252},
    {u"SVE", 0x041D, 1252}, {u"DAN", 0x0406, 1252}, {u"FIN", 0x040B, 1252}, {u"NOR", 0x0414, 1252},
    {u"ARA", 0x0401, 1256}, {u"BGR", 0x0402, 1251}, {u"CAT", 0x0403, 1252}, {u"CHT", 0x0404, 950},
    {u"CSY", 0x0405, 1250}, {u"ELL", 0x0408, 1253}, {u"HEB", 0x040D, 1255}, {u"HUN", 0x040E, 1250},
    {u"ISL", 0x040F, 1252}, {u"JPN", 0x0411, 932},  {u"KOR", 0x0412, 949},  {u"PLK", 0x0415, 1250},
    {u"ROM", 0x0418, 1250}, {u"RUS", 0x0419, 1251}, {u"HRV", 0x041A, 1250}, {u"SKY", 0x041B, 1250},
    {u"SQI", 0x041C, 1250}, {u"THA", 0x041E, 874},  {u"TRK", 0x041F, 1254}, {u"URP", 0x0420, 1256},
    {u"IND", 0x0421, 1252}, {u"UKR", 0x0422, 1251}, {u"BEL", 0x0423, 1251}, {u"SLV", 0x0424, 1250},
    {u"ETI", 0x0425, 1257}, {u"LVI", 0x0426, 1257}, {u"LTH", 0x0427, 1257}, {u"FAR", 0x0429, 1256},
    {u"VIT", 0x042A, 1258}, {u"HYE", 0x042B, 0},    {u"AZE", 0x042C, 1254}, {u"EUQ", 0x042D, 1252},
    {u"MKI", 0x042F, 1251}, {u"AFK", 0x0436, 1252}, {u"FOS", 0x0438, 1252}, {u"MSL", 0x043E, 1252},
    {u"KAZ", 0x043F, 1251}, {u"KYR", 0x0440, 1251}, {u"SWK", 0x0441, 1252}, {u"UZB", 0x0443, 1254},
    {u"TAT", 0x0444, 1251}, {u"MON", 0x0450, 1251}, {u"ARI", 0x0801, 1256}, {u"CHS", 0x0804, 936},
    {u"DES", 0x0807, 1252}, {u"ENG", 0x0809, 1252}, {u"ESM", 0x080A, 1252}, {u"FRB", 0x080C, 1252},
    {u"ITS", 0x0810, 1252}, {u"NLB", 0x0813, 1252}, {u"NON", 0x0814, 1252}, {u"SRL", 0x081A, 1250},
    {u"SVF", 0x081D, 1252}, {u"URI", 0x0820, 1256}, {u"LTC", 0x0827, 1257}, {u"AZE", 0x082C, 1251},
    {u"MSB", 0x083E, 1252}, {u"UZB", 0x0843, 1251}, {u"ARE", 0x0C01, 1256}, {u"ZHH", 0x0C04, 950},
    {u"DEA", 0x0C07, 1252}, {u"ENA", 0x0C09, 1252}, {u"ESN", 0x0C0A, 1252}, {u"FRC", 0x0C0C, 1252},
    {u"SRB", 0x0C1A, 1251}, {u"ARL", 0x1001, 1256}, {u"ZHI", 0x1004, 936},  {u"DEL", 0x1007, 1252},
    {u"ENC", 0x1009, 1252}, {u"ESG", 0x100A, 1252}, {u"FRS", 0x100C, 1252}, {u"ARG", 0x1401, 1256},
    {u"ZHM", 0x1404, 950},  {u"DEC", 0x1407, 1252}, {u"ENZ", 0x1409, 1252}, {u"ESC", 0x140A, 1252},
    {u"FRL", 0x140C, 1252}, {u"ARM", 0x1801, 1256}, {u"ENI", 0x1809, 1252}, {u"ESA", 0x180A, 1252},
    {u"FRM", 0x180C, 1252}, {u"ART", 0x1C01, 1256}, {u"ENS", 0x1C09, 1252}, {u"ESD", 0x1C0A, 1252},
    {u"ARO", 0x2001, 1256}, {u"ENJ", 0x2009, 1252}, {u"ESV", 0x200A, 1252}, {u"ARY", 0x2401, 1256},
    {u"ENB", 0x2409, 1252}, {u"ESO", 0x240A, 1252}, {u"ARS", 0x2801, 1256}, {u"ENL", 0x2809, 1252},
    {u"ESR", 0x280A, 1252}, {u"ARJ", 0x2C01, 1256}, {u"ENT", 0x2C09, 1252}, {u"ESS", 0x2C0A, 1252},
    {u"ARB", 0x3001, 1256}, {u"ENW", 0x3009, 1252}, {u"ESF", 0x300A, 1252}, {u"ARK", 0x3401, 1256},
    {u"ENP", 0x3409, 1252}, {u"ESL", 0x340A, 1252}, {u"ARU", 0x3801, 1256}, {u"ESY", 0x380A, 1252},
    {u"ARH", 0x3C01, 1256}, {u"ESZ", 0x3C0A, 1252}, {u"ARQ", 0x4001, 1256}, {u"ESB", 0x400A, 1252},
    {u"ESE", 0x440A, 1252}, {u"ESH", 0x480A, 1252}, {u"ESI", 0x4C0A, 1252}, {u"ESU", 0x500A, 1252},
    {u"GEN", 0x0000, 1252},
};

constexpr std::u16string_view kUntranslated =
    u"^^^A previously installed version of [ProductName] [ProductVersion] already exists and may "
    u"contain features not contained in this version. Are you sure you want to continue?";
constexpr std::u16string_view kEnglish = kUntranslated.substr(3);
constexpr std::u16string_view kSpanish =
    u"Ya está instalada una versión anterior de [ProductName] [ProductVersion] y puede que "
    u"contenga funciones no incluidas en esta versión. ¿Está seguro de que desea continuar?";

/// Of several that fit, the first one counts.
constexpr PromptTexts kTexts[] = {
    {0x0409, 1252, u"Setup", kEnglish},
    {0x040C, 1252, u"Installation",
     u"Une version précédente de [ProductName] [ProductVersion] est déjà installée et peut "
     u"comprendre des fonctions non incluses dans cette version. Êtes-vous sûr de vouloir "
     u"continuer\u00A0?",
     u"&Oui", u"&Non"},
    {0x0407, 1252, u"Setup",
     u"Es ist bereits eine installierte Version von [ProductName] [ProductVersion] vorhanden, die "
     u"möglicherweise Funktionen umfasst, die in dieser Version nicht enthalten sind. Möchten Sie "
     u"den Vorgang wirklich fortsetzen?",
     u"&Ja", u"&Nein"},
    {0x0410, 1252, u"Installazione",
     u"Esiste già una versione precedente di [ProductName] [ProductVersion] e potrebbe contenere "
     u"funzioni non presenti in questa versione. Continuare?",
     u"&Sì", u"&No"},
    {0x0C0A, 1252, u"Instalación", kSpanish, u"&Sí", u"&No"},
    {0x080A, 1252, u"Instalación", kSpanish, u"&Sí", u"&No"},
    {0x0411, 932, u"セットアップ",
     u"[ProductName] [ProductVersion] "
     u"が既にインストールされており、このバージョンにはない機能が含まれている可能性があります。 "
     u"続行しますか?",
     u"はい", u"いいえ"},
    {0x0804, 936, u"安装",
     u"以前安装的 [ProductName] [ProductVersion] 版本已存在，并可能包含此版本中没有的功能。 "
     u"是否确实要继续？",
     u"是", u"否"},
    {0x0404, 950, u"安裝程式",
     u"之前已安裝過  [ProductName] [ProductVersion]，該版本可能含有此版本沒有的功能。 "
     u"確定要繼續？",
     u"是", u"否"},
    {0x0412, 949, u"설치",
     u"[ProductName] [ProductVersion]이(가) 이미 설치되어 있으며, 이 버전에 없는 기능이 포함되어 "
     u"있을 수 있습니다. 계속하시겠습니까?",
     u"예", u"아니요"},
    {0x0413, 1252, u"Setup",
     u"Een eerder geïnstalleerde versie van [ProductName] [ProductVersion] bestaat reeds en kan "
     u"functies bevatten die geen onderdeel uitmaken van deze versie. Weet u zeker dat u wilt "
     u"doorgaan?",
     u"&Ja", u"&Nee"},
    {0x0416, 1252, u"Programa de instalação",
     u"Já existe uma versão do [ProductName] [ProductVersion] instalada anteriormente, que pode "
     u"conter recursos não disponíveis nesta versão. Tem certeza de que deseja continuar?",
     u"&Sim", u"&Não"},
    {0x0816, 1252, u"Programa de configuração",
     u"Já está instalada uma versão anterior do [ProductName] [ProductVersion] que poderá conter "
     u"funções não presentes nesta versão. Tem a certeza de que pretende continuar?",
     u"&Sim", u"&Não"},
    {0x041D, 1252, u"Installation",
     u"Det finns en tidigare version av [ProductName] [ProductVersion] som eventuellt innehåller "
     u"funktioner som inte finns i den här versionen. Är du säker på att du vill fortsätta?",
     u"&Ja", u"&Nej"},
    {0x0406, 1252, u"Installation",
     u"Der er allerede installeret en version af [ProductName] [ProductVersion], som kan indeholde "
     u"funktioner, der ikke er med i denne version. Vil du fortsætte?",
     u"&Ja", u"&Nej"},
    {0x040B, 1252, u"Asennus",
     u"Aiemmin on jo asennettu versio [ProductName] [ProductVersion], ja siinä voi olla "
     u"ominaisuuksia, jotka puuttuvat tästä versiosta. Haluatko varmasti jatkaa?",
     u"&Kyllä", u"&Ei"},
    {0x0414, 1252, u"Installeringsprogram",
     u"Det finnes allerede en tidligere installert versjon av [ProductName] [ProductVersion] som "
     u"kan inneholde funksjoner som ikke finnes i denne versjonen. Er du sikker på at du vil "
     u"fortsette?",
     u"&Ja", u"&Nei"},
    {0x0419, 1251, u"^^^Setup", kUntranslated},
    {0x041F, 1254, u"^^^Setup", kUntranslated},
    {0x0415, 1250, u"^^^Setup", kUntranslated},
    {0x0405, 1250, u"Setup", kEnglish},
    {0x040E, 1250, u"Setup", kEnglish},
};

const PromptTexts& SelectPromptLanguage(WORD language, UINT codePage) {
    const auto* found = std::ranges::find(kTexts, language, &PromptTexts::language);
    if (found != std::end(kTexts)) return *found;
    found = std::ranges::find_if(kTexts, [&](const PromptTexts& texts) {
        return PRIMARYLANGID(texts.language) == PRIMARYLANGID(language) &&
               texts.codePage == codePage;
    });
    return found != std::end(kTexts) ? *found : kTexts[0];
}

}  // namespace

const PromptTexts& SetPromptLanguage(std::u16string_view code) {
    const auto* row = std::ranges::find(kLanguages, toUpper(code), &Language::code);
    if (row == std::end(kLanguages))
        row = std::ranges::find(kLanguages, GetUserDefaultLangID(), &Language::id);
    return row == std::end(kLanguages) ? kTexts[0] : SelectPromptLanguage(row->id, row->codePage);
}

}  // namespace tovan::tennow
